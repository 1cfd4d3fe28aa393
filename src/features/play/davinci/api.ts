/*
 * Talks to the server about the home data and the matches. Every answer passes through a reader
 * before it leaves here, and each move returns the whole match, so callers can replace what they
 * hold.
 */
import { apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import type { StartTicket } from '../games'
import { type DavinciHome, readDavinciHome } from './davinciHome'
import { type DavinciMatch, readDavinciMatch } from './davinciMatch'

const MATCHES = '/deziv/davinci/matches'
/**
 * pathOf('d1', '/stand') gives /deziv/davinci/matches/d1/stand. Only the id is encoded; the action
 * carries its own slash and must stay as it is.
 */
const pathOf = (matchId: string, action = '') => `${MATCHES}/${encodePathSegment(matchId)}${action}`

export const fetchDavinciHome = async (): Promise<DavinciHome> =>
  readDavinciHome(await askObject('密局大厅加载失败', apiGet('/deziv/davinci/home')))

export const fetchDavinciMatch = async (matchId: string): Promise<DavinciMatch> =>
  readDavinciMatch(await askObject('对局加载失败', apiGet(pathOf(matchId))))

const send = async (path: string, fallback: string, body: object): Promise<DavinciMatch> =>
  readDavinciMatch(await askObject(fallback, apiPost(path, { body })))

export const startDavinciMatch = (agentId: string, ticket: StartTicket) =>
  send(MATCHES, '密局创建失败', { modelId: agentId, ...ticket })

/**
 * The caller supplies the requestId, as for standing and resigning; none is created here.
 */
export const guessDavinciTile = (matchId: string, tileId: string, number: number, requestId: string) =>
  send(pathOf(matchId, '/guesses'), '猜牌失败', { targetTileId: tileId, guessedNumber: number, requestId })

export const standDavinciMatch = (matchId: string, requestId: string) =>
  send(pathOf(matchId, '/stand'), '停手失败', { requestId })

export const resignDavinciMatch = (matchId: string, requestId: string) =>
  send(pathOf(matchId, '/resign'), '结束对局失败', { requestId })
