/*
 * Holds the requests of this game. Reads go through `apiGet` and changes through `send`, and each
 * answer about a session is parsed into a complete `TurtleSoupSession`, so a caller can replace
 * its old session with the result. Each request has its own message for the user in case it fails.
 */
import { apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import type { StartTicket } from '../games'
import { parseTurtleSoupSession, type TurtleSoupSession } from './turtleSoup'
import { readTurtleSoupHome, type TurtleSoupHome } from './turtleSoupHome'

const SESSIONS = '/deziv/turtle-soup/sessions'
/**
 * The id is encoded, the action is not, so the action must be a fixed path that begins with a
 * slash: '42' and '/hints' give '/deziv/turtle-soup/sessions/42/hints'.
 */
const pathOf = (sessionId: string, action = '') => `${SESSIONS}/${encodePathSegment(sessionId)}${action}`

export const fetchTurtleSoupHome = async (): Promise<TurtleSoupHome> =>
  readTurtleSoupHome(await askObject('海龟汤大厅加载失败', apiGet('/deziv/turtle-soup/home')))

export const fetchTurtleSoup = async (sessionId: string): Promise<TurtleSoupSession> =>
  parseTurtleSoupSession(await askObject('汤局加载失败', apiGet(pathOf(sessionId))))

/**
 * Starting, asking, hints, solutions and giving up all end here. `body` may be left out, as
 * `abandonTurtleSoup` does.
 */
const send = async (path: string, fallback: string, body?: object): Promise<TurtleSoupSession> =>
  parseTurtleSoupSession(await askObject(fallback, apiPost(path, { body })))

/** Without `puzzleKey`, the service chooses the story. */
export const startTurtleSoup = (agentId: string, puzzleKey: string | undefined, ticket: StartTicket) =>
  send(SESSIONS, '开局失败，请稍后重试', { modelId: agentId, ...(puzzleKey && { puzzleKey }), ...ticket })

export const askQuestion = (sessionId: string, content: string, requestId: string) =>
  send(pathOf(sessionId, '/questions'), '问题提交失败', { content, requestId })

export const requestHint = (sessionId: string, requestId: string) =>
  send(pathOf(sessionId, '/hints'), '提示获取失败', { requestId })

export const submitSolution = (sessionId: string, content: string, requestId: string) =>
  send(pathOf(sessionId, '/solutions'), '真相提交失败', { content, requestId })

export const abandonTurtleSoup = (sessionId: string) => send(pathOf(sessionId, '/abandon'), '结束汤局失败')
