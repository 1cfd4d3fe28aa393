/*
 * Sends the requests of this card game and turns the answers into a `LandlordHome` or a
 * `LandlordMatch`, so callers don't handle raw objects. Each request brings its own text for a
 * failure. Starting, bidding, playing and a rematch share `send`, because each of them is answered
 * with a match.
 */
import { apiGet, apiPost, askObject } from '@/core/api'
import type { StartTicket } from '../games'
import { type LandlordHome, readLandlordHome } from './landlordHome'
import { type LandlordMatch, readLandlordMatch } from './landlordMatch'

export const fetchLandlordHome = async (): Promise<LandlordHome> =>
  readLandlordHome(await askObject('斗地主大厅加载失败', apiGet('/sim/doudizhu/home')))

/** Returns the current match, or else the last one. */
export const fetchLandlordMatch = async (): Promise<LandlordMatch> =>
  readLandlordMatch(await askObject('牌局加载失败', apiGet('/sim/doudizhu/match')))

const send = async (action: string, fallback: string, body: object): Promise<LandlordMatch> =>
  readLandlordMatch(await askObject(fallback, apiPost(`/sim/doudizhu/${action}`, { body })))

/**
 * The order of the ids decides the seats, and ids after the second are ignored. The ticket's
 * fields become part of the body.
 */
export const startLandlordMatch = ([seatOneModelId, seatTwoModelId]: readonly string[], ticket: StartTicket) =>
  send('match', '开局失败', { seatOneModelId, seatTwoModelId, ...ticket })

/**
 * A refusal is sent as well, with `accept` set to false.
 */
export const bidLandlord = (matchId: string, accept: boolean) => send('bid', '叫地主失败', { matchId, accept })

/** Without cards, the user passes. */
export const playLandlordCards = (matchId: string, cards: readonly number[]) =>
  send('play', '出牌失败', { matchId, cards })

/** Starts another match against the same opponents. */
export const rematchLandlord = (ticket: StartTicket) => send('rematch', '再来一局失败', ticket)
