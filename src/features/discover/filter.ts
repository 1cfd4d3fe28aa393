/*
 * Holds the choices that narrow and order the square, and the tags that can be chosen. The filter
 * and the sort are holders at module level, which the square reads when it loads. The tags load
 * through an async holder, and a watcher on feedRefreshCounter fetches them anew.
 */
import { apiGet, raisingCall } from '@/core/api'
import { asyncHolder, stateHolder } from '@/core/holders'
import { type JsonObject, textOf } from '@/core/json'
import { feedRefreshCounter } from '@/shared/agents'
import type { CardType } from '@/shared/records/kinds'

export const GENDERS = ['全部', '男', '女'] as const

export interface AgentFilter {
  /** Undefined for all kinds. */
  readonly cardType: CardType | undefined
  readonly gender: (typeof GENDERS)[number]
  /** The tag's name; undefined for all. */
  readonly tag: string | undefined
}

export const noFilter: AgentFilter = { cardType: undefined, gender: '全部', tag: undefined }

/**
 * Gender has a value of its own for "no limit", '全部', whereas the other two use undefined. The
 * sort order doesn't count as a filter.
 */
export const hasActiveFilter = ({ cardType, gender, tag }: AgentFilter): boolean =>
  cardType !== undefined || gender !== '全部' || tag !== undefined

export const SQUARE_SORTS = [
  { value: 'recommend', label: '推荐' },
  { value: 'latest', label: '最新' },
  { value: 'hot', label: '最热' },
] as const

export type SquareSort = (typeof SQUARE_SORTS)[number]['value']

/** What the square shows outlasts its page. */
export const agentFilter = stateHolder(noFilter)
export const squareSort = stateHolder<SquareSort>('recommend')

export async function fetchDiscoveryTags(): Promise<string[]> {
  // An answer that isn't an array counts as no tags. Names are trimmed before empty ones are
  // dropped, so ' ' disappears too.
  const data = await raisingCall('智能体标签加载失败', apiGet('/model/discovery-tags'))
  const tags = Array.isArray(data) ? data : []
  return tags.map((tag: JsonObject) => textOf(tag.name).trim()).filter(Boolean)
}

export const discoveryTags = asyncHolder(fetchDiscoveryTags)

feedRefreshCounter.watch(() => {
  // Refreshes after an earlier load has left a value or an error; before that, there is nothing
  // outdated to replace. An empty array is a value as well.
  const { value, error } = discoveryTags.state.get()
  if (value ?? error) void discoveryTags.refresh()
})
