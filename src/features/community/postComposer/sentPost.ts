import { asJsonObject, readInt, textOf } from '@/core/json'
import { session } from '@/core/session'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { fetchAuthorPosts } from '@/features/community/posts'
import { isRefusal, STILL_TRAVELLING } from '@/shared/outbox'
import type { NewPost, PostDraft } from './api'

/** A post that was sent without a clear answer. */
export interface SentPost {
  /** The request's id. */
  readonly id: string
  readonly draft: PostDraft
  /** By the service's clock. */
  readonly sentAt: number
}

/** After this time the user can write again, even if it is still unclear whether the post was published. */
const LONGEST_DOUBT = 10_000
const ASK_AGAIN_MS = 3000

/** Posts don't contain their request's id, so this looks for the same content in the author's newest posts. */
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

/** Returns whether other users have reacted to the post, which would be lost if it were replaced. */
export async function hasReactions(sent: SentPost): Promise<boolean> {
  const { likeCount = 0, commentCount = 0, poll } = (await findPost(sent)) ?? {}
  return likeCount + commentCount + (poll?.totalVotes ?? 0) > 0
}

/** Reads what is stored with the form. */
export function readSentPost(value: unknown): SentPost | undefined {
  const sent = asJsonObject(value)
  const draft = asJsonObject(sent?.draft)
  if (!sent || !draft) return undefined
  return { id: textOf(sent.id), draft: draft as unknown as PostDraft, sentAt: readInt(sent.sentAt) }
}

/** Repeats the question until the answer is clear, as long as `isAwaited` returns true. */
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
