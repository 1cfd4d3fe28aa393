import { readMapList } from '@/core/fields'
import { type JsonObject, readInt, readText, readTime } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'

/** An agent that the user has talked to. */
export interface HistoryEntry {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  /** How often users have connected with the agent, not only this one. */
  readonly connectCount: number
  readonly time: Date
}

const parseHistoryEntry = (object: JsonObject): HistoryEntry => ({
  agentId: readText(object.model_id),
  name: readText(object.model_name, '未命名智能体'),
  avatarUrl: readText(object.avatar_url),
  connectCount: readInt(object.connect_number),
  time: readTime(object.create_time) ?? new Date(),
})

const FULL_PAGE = 10

/** Entries of other types aren't shown, but count when checking whether the page was full. */
export function parseHistoryPage(data: unknown): ListPage<HistoryEntry> {
  const all = Array.isArray(data) ? data : []
  const objects = readMapList(all)
  const isAgent = ({ type }: JsonObject) => readInt(type) === 0
  const agents = objects.filter(isAgent).map(parseHistoryEntry)
  const seen = new Set([''])
  return {
    items: agents.filter(({ agentId }) => !seen.has(agentId) && seen.add(agentId)),
    leftOut: objects.filter((object) => !isAgent(object)).map(({ type, model_id }) => `${type} ${model_id}`),
    hasMore: all.length >= FULL_PAGE,
  }
}
