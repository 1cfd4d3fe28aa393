import { asJsonObject, readInt, readRawText } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { awaitLanding } from '@/shared/outbox'
import { fetchSpaceFeed, type SpacePostDraft } from '../api'
import type { SpacePost } from '../spacePost'

/** A post that went out and has no clear answer yet. Its draft keeps it, also over a restart. */
export interface SentPost {
  /** With the same one it is the same post once more. */
  readonly key: string
  readonly content: string
  readonly imageCount: number
  /** By the service's clock. */
  readonly sentAt: number
  /** Since when a gateway has given it up, or the app has ended over it: it may still be on its way. */
  readonly lostAt?: number
  /** The form was emptied since: what is written now is another post, and takes nobody's place. */
  readonly isPast?: boolean
}

export const keyOf = (draft: SpacePostDraft): string => JSON.stringify(draft)

export const noteSent = (draft: SpacePostDraft): SentPost => ({
  key: keyOf(draft),
  content: draft.content,
  // the service may give the same picture the same address, and lists show it once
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

/** It may be there although nobody said so. */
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

/** The same for whoever publishes next: what arrives after that would stand there beside it. */
export async function findLanded(sent: SentPost): Promise<SpacePost | undefined> {
  const found = await findPublished(sent)
  if (found || sent.lostAt === undefined) return found
  await awaitLanding([{ at: sent.lostAt }])
  return findPublished(sent)
}

/** What is left to do for a draft when the last one has been looked for. */
export function chooseStep(sent: SentPost | undefined, isThere: boolean, draft: SpacePostDraft) {
  if (!sent || !isThere) return 'publish'
  if (sent.key === keyOf(draft)) return 'nothing'
  return sent.isPast ? 'publish' : 'replace'
}
