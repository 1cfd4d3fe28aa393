import { CLOCK_ERROR_MS } from '@/core/signing'
import type { OpenRequest } from '@/shared/outbox'
import { fetchSpaceFeed, type SpacePostDraft } from '../api'
import type { SpacePost } from '../spacePost'

export const draftIn = ({ key }: OpenRequest) => JSON.parse(key) as SpacePostDraft

/** Looks for the post among the newest ones, because it can arrive even if its answer gets lost. */
export async function findPublished(sent: OpenRequest): Promise<SpacePost | undefined> {
  const draft = draftIn(sent)
  // the service may return the same URL for identical pictures, and a post contains each URL only once
  const imageCount = new Set(draft.images).size
  return (await fetchSpaceFeed()).find(
    ({ isMine, text, images, createdAt }) =>
      isMine &&
      text.trim() === draft.content &&
      images.length === imageCount &&
      (createdAt?.getTime() ?? 0) > (sent.since ?? 0) - CLOCK_ERROR_MS,
  )
}
