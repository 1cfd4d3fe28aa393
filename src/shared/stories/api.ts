import { apiGet, raisingCall } from '@/core/api'
import { asJsonObject, readBool, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { parseStorySummary, type StorySummary } from './storySummary'

const STORIES_PER_PAGE = 12

export function parseStoryPage(value: unknown): ListPage<StorySummary> {
  const object = asJsonObject(value)
  return { items: readObjectList(object?.items, parseStorySummary), hasMore: readBool(object?.has_more, 'trimmed') }
}

/** Published stories; pages count from 0. The keyword is looked for in title, introduction and author. */
export async function fetchStoryDiscover(page: number, keyword: string): Promise<ListPage<StorySummary>> {
  const query = { page: page + 1, size: STORIES_PER_PAGE, keyword: keyword.trim() || undefined }
  return parseStoryPage(await raisingCall('故事加载失败', apiGet('/story/discover', { query })))
}
