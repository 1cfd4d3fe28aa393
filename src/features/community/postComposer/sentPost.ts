import { asJsonObject, readInt, textOf } from '@/core/json'
import { session } from '@/core/session'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { fetchAuthorPosts } from '@/features/community/posts'
import { isRefusal, STILL_TRAVELLING } from '@/shared/outbox'
import type { NewPost, PostDraft } from './api'

/** Went out, and no clear answer came. */
export interface SentPost {
  /** Of its request. */
  readonly id: string
  readonly draft: PostDraft
  /** By the service's clock. */
  readonly sentAt: number
}

/** Nobody is kept from writing for longer: then the words belong to the user all the same. */
const LONGEST_DOUBT = 10_000
const ASK_AGAIN_MS = 3000

/** The service tells no request ids: it is published when the author's newest posts hold the same. */
async function findPost({ draft, sentAt }: SentPost) {
  const { items } = await fetchAuthorPosts((await session.readUserId()) ?? '', 0)
  return items.find(
    ({ content, contentUrl, poll, createdAt }) =>
      content.trim() === draft.content.trim() &&
      Boolean(contentUrl) === Boolean(draft.imageUrl) &&
      poll?.question === draft.poll?.question &&
      createdAt.getTime() > sentAt - CLOCK_ERROR_MS,
  )
}

export async function findPublished(sent: SentPost): Promise<NewPost | undefined> {
  const post = await findPost(sent)
  return post && { id: post.postId, reviewStatus: post.reviewStatus }
}

/** Whether others have something to lose when it gives way to a longer one. */
export async function hasReactions(sent: SentPost): Promise<boolean> {
  const { likeCount = 0, commentCount = 0, poll } = (await findPost(sent)) ?? {}
  return likeCount + commentCount + (poll?.totalVotes ?? 0) > 0
}

/** As the device keeps it beside the form. */
export function readSentPost(value: unknown): SentPost | undefined {
  const sent = asJsonObject(value)
  const draft = asJsonObject(sent?.draft)
  if (!sent || !draft) return undefined
  return { id: textOf(sent.id), draft: draft as unknown as PostDraft, sentAt: readInt(sent.sentAt) }
}

/** Asks until that is clear, while `isAwaited`. */
export async function isPublished(sent: SentPost, isAwaited: () => boolean): Promise<boolean> {
  const end = performance.now() + LONGEST_DOUBT
  while (isAwaited() && performance.now() < end) {
    const isTravelling = serviceTime() - sent.sentAt < STILL_TRAVELLING
    try {
      const post = await findPublished(sent)
      if (post || !isTravelling) return post !== undefined
    } catch (error) {
      if (isRefusal(error)) return false
    }
    await new Promise((done) => setTimeout(done, ASK_AGAIN_MS))
  }
  return false
}
