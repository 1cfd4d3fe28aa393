/*
 * Loads the cards and the tags of the square and turns the answers into the types that the lists
 * use.
 */
import { apiGet, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { fetchRandomAgents, RECOMMENDATIONS_PER_PAGE, readTagNames } from '@/shared/agents'
import type { AgentFilter, SquareSort } from './filter'
import { parseSquareCard, type SquareAgentCard } from './squareCard'

export interface SquareQuery extends AgentFilter {
  readonly sort: SquareSort
  /** How many times the user has asked for new recommendations. */
  readonly batch: number
}

/** Pages count from 0. */
export async function fetchSquareCards(page: number, query: SquareQuery): Promise<ListPage<SquareAgentCard>> {
  // The choice for all genders is a label of the interface, so it is sent as no gender at all.
  const gender = query.gender === '全部' ? undefined : query.gender
  // The service counts pages from 1, so page 0 becomes 1. Page and gender come after the spread,
  // or the query's own gender would win.
  const { items, hasMore } = await fetchRandomAgents({ ...query, page: page + 1, gender })
  // If the service doesn't say whether there is more, a full page counts as yes. The length is
  // taken before parsing.
  return { items: readObjectList(items, parseSquareCard), hasMore: hasMore ?? items.length >= RECOMMENDATIONS_PER_PAGE }
}

export const fetchDiscoveryTags = async (): Promise<string[]> =>
  readTagNames(await raisingCall('智能体标签加载失败', apiGet('/model/discovery-tags')))
