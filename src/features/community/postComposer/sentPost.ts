import { asJsonObject } from '@/core/json'
import { session } from '@/core/session'
import { CLOCK_ERROR_MS } from '@/core/signing'
import { fetchAuthorPosts } from '@/features/community/posts'
import { isRefusal, type OpenRequest, STILL_TRAVELLING } from '@/shared/outbox'
import type { NewPost, PostDraft } from './api'

/** A post that was sent without a clear answer, as it is stored with the form. */
export interface SentPost extends OpenRequest {
  /** Whether the user has changed the text since. */
  readonly isChanged: boolean
}

export const draftIn = ({ key }: OpenRequest) => JSON.parse(key) as PostDraft

/** After this time the user can write again, even if it is still unclear whether the post was published. */
const LONGEST_DOUBT = 10_000
const ASK_AGAIN_MS = 3000

const fetchNewest = async () => (await fetchAuthorPosts((await session.readUserId()) ?? '', 0)).items

/** Posts don't contain their request's id, so this looks for the same content in the author's newest posts. */
export async function findPublished(sent: OpenRequest): Promise<NewPost | undefined> {
  const draft = draftIn(sent)
  const post = (await fetchNewest()).find(
    ({ content, contentUrl, poll, createdAt }) =>
      content.trim() === draft.content.trim() &&
      Boolean(contentUrl) === Boolean(draft.imageUrl) &&
      poll?.question === draft.poll?.question &&
      createdAt.getTime() > (sent.since ?? 0) - CLOCK_ERROR_MS,
  )
  return post && { id: post.postId, reviewStatus: post.reviewStatus }
}

/** Returns whether other users have reacted to the post, which would be lost if it were replaced. */
export async function hasReactions(id: string): Promise<boolean> {
  const { likeCount = 0, commentCount = 0, poll } = (await fetchNewest()).find(({ postId }) => postId === id) ?? {}
  return likeCount + commentCount + (poll?.totalVotes ?? 0) > 0
}

/** Reads what is stored with the form. Older versions of the app have stored it without a key. */
export const readSentPost = (value: unknown): SentPost | undefined =>
  asJsonObject(value)?.key ? (value as SentPost) : undefined

/** Repeats the question until the answer is clear, as long as `isAwaited` returns true. */
export async function isPublished(sent: SentPost, isAwaited: () => boolean): Promise<boolean> {
  const end = performance.now() + LONGEST_DOUBT
  while (isAwaited() && performance.now() < end) {
    const isTravelling = Date.now() - sent.at < STILL_TRAVELLING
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
