/*
 * Asks the service for pages of agents or players that match a text, and for the popular agents,
 * and turns the answers into records. Each request runs inside `askWithinLimit`, then the answer's
 * outer shape is checked, and then its rows are read one by one. Pages also say whether another
 * one follows, which tells a paged list when to stop.
 */
import { ApiException, apiGet, apiPost, askList, askObject } from '@/core/api'
import { type JsonObject, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import {
  type AgentResult,
  type HotAgent,
  type PlayerResult,
  readAgentResult,
  readHotAgent,
  readPlayerResult,
  UNREADABLE_AGENTS,
  UNREADABLE_HOT_AGENTS,
  UNREADABLE_PLAYERS,
} from './records'

/** How long a search may take in total. */
const LIMIT_MS = 8000
/**
 * Sending and receiving may each use up their own limit, so together they could take twice as
 * long. The timer in `askWithinLimit` is what bounds the whole request.
 */
const options = { sendTimeout: LIMIT_MS, receiveTimeout: LIMIT_MS }

/** Cancels the request after the limit, and then throws an error with `lateText`. */
async function askWithinLimit<T>(lateText: string, ask: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), LIMIT_MS)
  try {
    return await ask(limit.signal)
  } catch (error) {
    // The signal tells a timeout apart from other failures, whatever error the cancelled request
    // throws. A failure before the limit is passed on unchanged.
    throw limit.signal.aborted ? new ApiException(lateText) : error
  } finally {
    clearTimeout(timer)
  }
}

const PER_PAGE = 10

/** The service sends `hasMore`, or the number of all results, or neither of them. */
function hasMoreResults(data: JsonObject, total: unknown, page: number, rows: unknown): boolean {
  if (typeof data.hasMore === 'boolean') return data.hasMore
  // With 25 results, page 1 gives 20 < 25, so more follow, and page 2 gives 30 < 25, so none do.
  // Without a total, a full page of 10 counts as a sign of more, which costs one empty request if
  // there are exactly 10 results. `rows` must be the raw list, because rows dropped while reading
  // would make a full page look short.
  return typeof total === 'number' ? (page + 1) * PER_PAGE < total : Array.isArray(rows) && rows.length === PER_PAGE
}

const search = (path: string, text: string, page: number, refusal: string, unreadable: string) =>
  askWithinLimit('搜索超时，请重试', (signal) =>
    askObject(refusal, apiPost(path, { query: { text, page }, options, signal }), unreadable),
  )

/** Pages count from 0. */
export async function searchAgents(text: string, page: number): Promise<ListPage<AgentResult>> {
  const data = await search('/search/searchModel', text, page, '智能体搜索失败', UNREADABLE_AGENTS)
  const items = readObjectList(data.modelList, readAgentResult)
  return { items, hasMore: hasMoreResults(data, data.modelListNumber, page, data.modelList) }
}

export async function searchPlayers(text: string, page: number): Promise<ListPage<PlayerResult>> {
  const data = await search('/search/searchUser', text, page, '用户搜索失败', UNREADABLE_PLAYERS)
  const items = readObjectList(data.userList, readPlayerResult)
  return { items, hasMore: hasMoreResults(data, data.userListNumber, page, data.userList) }
}

export async function loadHotAgents(): Promise<HotAgent[]> {
  const data = await askWithinLimit('加载超时，请重试', (signal) =>
    askList('热门智能体加载失败', apiGet('/search/getHotSearch', { options, signal }), UNREADABLE_HOT_AGENTS),
  )
  return readObjectList(data, readHotAgent)
}
