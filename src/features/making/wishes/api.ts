/*
 * Holds the requests for wishes: listing, supporting, deleting and creating. Except for the
 * deletion, answers pass through the readers of `wish.ts`, so callers get typed values instead of
 * raw JSON.
 */
import { apiDelete, apiGet, apiPost, askObject, encodePathSegment, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { removeSurely } from '@/shared/outbox'
import {
  type FeatureWish,
  readFeatureWish,
  readHasMore,
  readWishSupport,
  type WishDraft,
  type WishSort,
  type WishSupport,
} from './wish'

export interface WishQuery {
  readonly sort: WishSort
  /** Undefined for all categories. */
  readonly category: string | undefined
}

/**
 * The board also uses this to decide how many pages to search for a wish: with 45 loaded, ceil(45
 * / 20) + 1 = 4 pages.
 */
export const WISHES_PER_PAGE = 20

/** Pages count from 0 here, and from 1 at the service. */
export async function fetchFeatureWishes(page: number, { sort, category }: WishQuery): Promise<ListPage<FeatureWish>> {
  // Page 0 is requested as page 1, page 1 as page 2.
  const call = apiGet('/feature-wishes', { query: { page: page + 1, page_size: WISHES_PER_PAGE, sort, category } })
  const answer = await askObject('愿望展板加载失败', call)
  return { items: readObjectList(answer.items, readFeatureWish), hasMore: readHasMore(answer.hasMore) }
}

/** Supports a wish. If the user already does, this takes the support back. */
export async function supportFeatureWish(id: string): Promise<WishSupport> {
  const call = apiPost(`/feature-wishes/${encodePathSegment(id)}/support`)
  return readWishSupport(await askObject('暂时无法支持这条愿望', call))
}

export const deleteFeatureWish = removeSurely((id) =>
  raisingCall('愿望删除失败', apiDelete(`/feature-wishes/${encodePathSegment(id)}`)),
)

export async function createFeatureWish({ category, title, content }: WishDraft): Promise<FeatureWish> {
  // Sends the text as it is. `wishComposer` has trimmed and checked it before.
  const call = apiPost('/feature-wishes', { body: { category, title, content } })
  return readFeatureWish(await askObject('愿望没有发布，请稍后再试', call))
}
