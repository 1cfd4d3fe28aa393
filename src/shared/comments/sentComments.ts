import { type JsonObject, textOf } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { type OutboxEntry, outboxFor, STILL_TRAVELLING } from '@/shared/outbox'
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { type CommentDraft, fetchComments, fetchReplies } from './api'
import type { CommentRecord, CommentTarget, ReplyTarget } from './comment'
import type { CommentList } from './commentList'

/** Comments that the service hasn't clearly answered. The place is what they stand under. */
export const sentComments = outboxFor('comment')

/** Answers stand in the order of their time: the newest ones of a long thread must be among these. */
const MOST_REPLIES = 200
/** So many pages of newer comments are looked through. */
const MOST_PAGES = 5

export const answeredId = (replyTo: ReplyTarget | undefined): string | undefined =>
  replyTo?.replyCommentId ?? replyTo?.rootId

/** What went out under this entry. */
export const readDraft = ({ text, details }: OutboxEntry): CommentDraft => ({
  content: text,
  imageUrl: textOf(details.imageUrl),
  replyTo: details.replyTo as ReplyTarget | undefined,
  sharedMessages: (details.sharedMessages ?? []) as unknown as SharedMessage[],
  shareBackgroundUrl: textOf(details.shareBackgroundUrl),
})

/** What is kept beside a comment, to know it again: the first try may be the one that has arrived. */
export function detailsOf(draft: CommentDraft, list: CommentList, first: OutboxEntry | undefined): JsonObject {
  const shown = list.state.get().items.flatMap(({ comment, replies }) => [comment, ...replies])
  const same = shown.filter(({ own, content }) => own && content.trim() === draft.content)
  return {
    sentAt: first?.details.sentAt ?? serviceTime(),
    known: first?.details.known ?? same.map(({ id }) => id),
    ...JSON.parse(JSON.stringify(draft)),
  }
}

async function fetchSince(target: CommentTarget, since: number): Promise<CommentRecord[]> {
  const found: CommentRecord[] = []
  for (let page = 0; page < MOST_PAGES; page++) {
    const { items, hasMore } = await fetchComments(target, page)
    found.push(...items.map(({ comment }) => comment))
    if (!hasMore || !found.some(({ createdAt }) => createdAt.getTime() > since)) break
  }
  return found
}

/**
 * The service tells no request ids: a comment has arrived when the user's newest ones say the same there. Answers
 * "unsure" while it may still be on its way; fails when the service can't be asked.
 */
export async function findSent(
  target: CommentTarget,
  entry: OutboxEntry,
): Promise<CommentRecord | 'unsure' | undefined> {
  const { content, imageUrl, replyTo, sharedMessages } = readDraft(entry)
  const { sentAt, known } = entry.details
  const isTravelling = Date.now() - (entry.lostAt ?? entry.at) < STILL_TRAVELLING
  const since = Number(sentAt) - CLOCK_ERROR_MS
  const newest = replyTo ? await fetchReplies(target, replyTo.rootId, 0, MOST_REPLIES) : await fetchSince(target, since)
  const found = newest.find(
    (comment) =>
      comment.own &&
      comment.content.trim() === content &&
      Boolean(comment.imageUrl) === Boolean(imageUrl) &&
      comment.sharedMessages.length === sharedMessages.length &&
      comment.createdAt.getTime() > since &&
      !(Array.isArray(known) && known.includes(comment.id)),
  )
  return found ?? (isTravelling ? 'unsure' : undefined)
}
