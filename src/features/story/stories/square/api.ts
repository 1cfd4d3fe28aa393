import { apiGet, raisingCall } from '@/core/api'
import { asJsonObject, readBool, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { type PlayedStory, readPlayedStory } from '../records/storySave'

const PER_PAGE = 20

/** The user's saves, most recently played first. `page` starts at 0. */
export async function fetchPlayedStories(page: number): Promise<ListPage<PlayedStory>> {
  const query = { page: page + 1, size: PER_PAGE }
  const data = asJsonObject(await raisingCall('故事记录加载失败', apiGet('/story/conversations/mine', { query })))
  const items = readObjectList(data?.items, readPlayedStory).filter(({ conversationId }) => conversationId)
  return { items, hasMore: readBool(data?.has_more, 'trimmed') }
}
