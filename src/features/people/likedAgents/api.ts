/*
 * Loads one page of liked agents and turns the records into `LikedAgent` objects, with fallback
 * texts for a missing name or introduction.
 */
import { apiGet, askList } from '@/core/api'
import { type JsonObject, readInt, readObjectList, readText } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

export interface LikedAgent {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  readonly connectCount: number
}

const readLikedAgent = (item: JsonObject): LikedAgent => ({
  agentId: readText(item.model_id),
  name: readText(item.model_name, '未命名智能体'),
  avatarUrl: readText(item.avatar_url),
  introduction: stripHtmlMarkup(readText(item.model_introduction, '暂无介绍')),
  connectCount: readInt(item.connect_count),
})

const FULL_PAGE = 10

/**
 * `hasMore` counts the raw records, not the items that are left after filtering. Ten records of
 * which one has no id give nine items, but still a full page; counting items would end the list
 * too early.
 */
export async function fetchLikedAgents(page: number): Promise<ListPage<LikedAgent>> {
  const data = await askList('请检查网络后重试', apiGet('/model/getMylikeWithModel', { query: { page } }))
  return {
    items: readObjectList(data, readLikedAgent).filter(({ agentId }) => agentId),
    hasMore: data.length >= FULL_PAGE,
  }
}
