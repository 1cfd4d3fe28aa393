/*
 * Wraps the server calls of the game. Reads use GET and actions use POST, and each answer passes
 * through askObject, with a message for failure, and then through a reader that turns it into a
 * home or a session. An action returns the session from its answer, so the caller can take it as
 * the new state without a second fetch.
 */
import { apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import type { StartTicket } from '../games'
import { type MindCaseSession, readMindCase } from './mindCase'
import { type MindCaseHome, readMindCaseHome } from './mindCaseHome'

const SESSIONS = '/deziv/undercover/sessions'
/**
 * Only the id is encoded; the action is appended as it is and must bring its own slash. An id of
 * a1 with '/votes' gives /deziv/undercover/sessions/a1/votes.
 */
const pathOf = (sessionId: string, action = '') => `${SESSIONS}/${encodePathSegment(sessionId)}${action}`

export const fetchMindCaseHome = async (): Promise<MindCaseHome> =>
  readMindCaseHome(await askObject('zod大厅加载失败', apiGet('/deziv/undercover/home')))

export const fetchMindCase = async (sessionId: string): Promise<MindCaseSession> =>
  readMindCase(await askObject('zod加载失败', apiGet(pathOf(sessionId))))

/**
 * Common path of all actions. It expects the answer to be a session, so an endpoint that returns
 * something else can't go through it.
 */
const send = async (path: string, fallback: string, body: object): Promise<MindCaseSession> =>
  readMindCase(await askObject(fallback, apiPost(path, { body })))

/**
 * Posts to the collection itself, as there is no session id yet. The fields of the ticket are
 * spread into the body beside modelIds, not nested.
 */
export const startMindCase = (agentIds: readonly string[], ticket: StartTicket) =>
  send(SESSIONS, 'zod创建失败', { modelIds: agentIds, ...ticket })

/**
 * The request id comes from the caller here and in the other actions that take one; this module
 * doesn't create any. A caller that repeats an action decides whether to reuse the id.
 */
export const acknowledgeMemory = (sessionId: string, requestId: string) =>
  send(pathOf(sessionId, '/acknowledge'), '记忆确认失败', { requestId })

export const sendStatement = (sessionId: string, content: string, requestId: string) =>
  send(pathOf(sessionId, '/statements'), '回忆陈述提交失败', { content, requestId })

/** Lets the next agent speak. */
export const requestNextStatement = (sessionId: string, requestId: string) =>
  send(pathOf(sessionId, '/statements/next'), '下一位陈述加载失败', { requestId })

export const sendQuestion = (sessionId: string, targetParticipantId: string, content: string, requestId: string) =>
  send(pathOf(sessionId, '/interrogations'), '公开质询失败', { targetParticipantId, content, requestId })

/**
 * Sends the same fields as sendQuestion, so the path alone tells the server that the talk is
 * secret.
 */
export const sendWhisper = (sessionId: string, targetParticipantId: string, content: string, requestId: string) =>
  send(pathOf(sessionId, '/whispers'), '秘密交谈失败', { targetParticipantId, content, requestId })

export const hearMemoryEcho = (sessionId: string, targetParticipantId: string, requestId: string) =>
  send(pathOf(sessionId, '/insight'), '记忆回声使用失败', { targetParticipantId, requestId })

export const sendVote = (sessionId: string, targetParticipantId: string, requestId: string) =>
  send(pathOf(sessionId, '/votes'), '最终投票失败', { targetParticipantId, requestId })

/**
 * Sends an empty body and, unlike the other actions on a session, no request id.
 */
export const abandonMindCase = (sessionId: string) => send(pathOf(sessionId, '/abandon'), '结束zod失败', {})
