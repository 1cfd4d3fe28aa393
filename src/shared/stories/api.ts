/*
 * Fetches pages of published stories and checks whether the user has played any, turning loosely
 * typed answers into typed values.
 */
import { apiGet, raisingCall } from '@/core/api'
import { asJsonObject, readBool, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { parseStorySummary, type StorySummary } from './storySummary'

const STORIES_PER_PAGE = 12

/**
 * An answer that isn't an object, such as `[]`, gives an empty last page instead of an error.
 */
export function parseStoryPage(value: unknown): ListPage<StorySummary> {
  const object = asJsonObject(value)
  return { items: readObjectList(object?.items, parseStorySummary), hasMore: readBool(object?.has_more, 'trimmed') }
}

/** `page` starts at 0. The keyword is searched in titles, introductions and authors' names. */
export async function fetchStoryDiscover(page: number, keyword: string): Promise<ListPage<StorySummary>> {
  // The service counts pages from 1, so page 0 is sent as 1. A blank keyword becomes undefined and
  // is left out of the query.
  const query = { page: page + 1, size: STORIES_PER_PAGE, keyword: keyword.trim() || undefined }
  return parseStoryPage(await raisingCall('故事加载失败', apiGet('/story/discover', { query })))
}

/** Whether the user has a story to continue. */
export async function fetchHasPlayedStories(): Promise<boolean> {
  // One entry is enough, since only its existence matters.
  const latest = apiGet('/story/conversations/mine', { query: { page: 1, size: 1 } })
  const items = asJsonObject(await raisingCall('故事记录加载失败', latest))?.items
  return Array.isArray(items) && items.length > 0
}
