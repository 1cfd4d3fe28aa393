import { asJsonObject, readInt, readRawText } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { awaitLanding } from '@/shared/outbox'
import { fetchSpaceFeed, type SpacePostDraft } from '../api'
import type { SpacePost } from '../spacePost'

/** A post that was sent without a clear answer. It is stored with the draft, also across restarts. */
export interface SentPost {
  /** A draft with the same key is a repeat. */
  readonly key: string
  readonly content: string
  readonly imageCount: number
  /** By the service's clock. */
  readonly sentAt: number
  /**
   * When a gateway has given the request up, or the app was closed before the answer. The post may still arrive after
   * that.
   */
  readonly lostAt?: number
  /** The user has emptied the form since, so the next text is a new post and doesn't replace this one. */
  readonly isPast?: boolean
}

const keyOf = (draft: SpacePostDraft): string => JSON.stringify(draft)

export const noteSent = (draft: SpacePostDraft): SentPost => ({
  key: keyOf(draft),
  content: draft.content,
  // the service may return the same URL for identical pictures, and a post contains each URL only once
  imageCount: new Set(draft.images).size,
  sentAt: serviceTime(),
})

export function readSentPost(value: unknown): SentPost | undefined {
  const fields = asJsonObject(value)
  if (!fields) return undefined
  const { key, content, imageCount, sentAt, lostAt, isPast } = fields
  return {
    key: readRawText(key),
    content: readRawText(content),
    imageCount: readInt(imageCount),
    sentAt: readInt(sentAt),
    lostAt: readInt(lostAt) || readInt(sentAt),
    isPast: isPast === true,
  }
}

/** Looks for the post among the newest ones, because it can arrive even if its answer gets lost. */
export async function findPublished({ content, imageCount, sentAt }: SentPost): Promise<SpacePost | undefined> {
  const newest = await fetchSpaceFeed()
  return newest.find(
    ({ isMine, text, images, createdAt }) =>
      isMine &&
      text.trim() === content &&
      images.length === imageCount &&
      (createdAt?.getTime() ?? 0) > sentAt - CLOCK_ERROR_MS,
  )
}

/**
 * Like `findPublished`, but if the post isn't there, this waits until it can no longer arrive, and looks again. Call
 * this before publishing again.
 */
export async function findLanded(sent: SentPost): Promise<SpacePost | undefined> {
  const found = await findPublished(sent)
  if (found || sent.lostAt === undefined) return found
  await awaitLanding([{ at: sent.lostAt }])
  return findPublished(sent)
}

/** Decides what to do with a draft. `isThere` tells whether the last post has arrived. */
export function chooseStep(sent: SentPost | undefined, isThere: boolean, draft: SpacePostDraft) {
  if (!sent || !isThere) return 'publish'
  if (sent.key === keyOf(draft)) return 'nothing'
  return sent.isPast ? 'publish' : 'replace'
}
