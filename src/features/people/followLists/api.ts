import { apiGet, askList } from '@/core/api'
import { type JsonObject, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { followChanges } from '@/shared/people/follow'
import { type ListedPerson, readFan, readFollowedPerson, readFollowNotice } from './listedPerson'

/** The service's page size. Only a full page tells that there may be another one. */
const FULL_PAGE = 10

async function fetchPeople(
  path: string,
  query: { page: number } | undefined,
  read: (item: JsonObject) => ListedPerson,
): Promise<ListPage<ListedPerson>> {
  const load = async () => {
    const data = await askList('请检查网络后重试', apiGet(path, { query }))
    const items = readObjectList(data, read).filter(({ userId }) => userId.trim())
    return { items, hasMore: query !== undefined && data.length === FULL_PAGE }
  }
  return followChanges.renewedBy(load, ({ items }) =>
    items.filter(({ deleted }) => !deleted).map(({ userId, followed }) => [userId, followed]),
  )
}

export const fetchFollowed = (page: number) => fetchPeople('/user/getConcernList', { page }, readFollowedPerson)

export const fetchFans = (page: number) => fetchPeople('/user/getFanList', { page }, readFan)

/** This list has no pages. It can contain the same user several times. */
export const fetchFollowNotices = () => fetchPeople('/notice/getFollowNotice', undefined, readFollowNotice)
