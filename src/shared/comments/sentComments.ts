import { stateHolder } from '@/core/holders'
import { type JsonObject, textOf } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { type OutboxEntry, outboxFor, STILL_TRAVELLING } from '@/shared/outbox'
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { type CommentDraft, fetchComments, fetchReplies } from './api'
import type { CommentRecord, CommentTarget, ReplyTarget } from './comment'
import type { CommentList } from './commentList'

/** Comments without a clear answer. The place of an entry is what the comment belongs to. */
export const sentComments = outboxFor('comment')

/** Where a comment has arrived that no open page was waiting for. Pages that show the place load it again. */
export const lateArrival = stateHolder<{ readonly place: string } | undefined>(undefined)

/** Replies are sorted by time, so in a long thread the newest ones must be among these. */
const MOST_REPLIES = 200
/** How many pages of newer comments are searched. */
const MOST_PAGES = 5

export const answeredId = (replyTo: ReplyTarget | undefined): string | undefined =>
  replyTo?.replyCommentId ?? replyTo?.rootId

/** The comment that was sent with this entry. */
export const readDraft = ({ text, details }: OutboxEntry): CommentDraft => ({
  content: text,
  imageUrl: textOf(details.imageUrl),
  replyTo: details.replyTo as ReplyTarget | undefined,
  sharedMessages: (details.sharedMessages ?? []) as unknown as SharedMessage[],
  shareBackgroundUrl: textOf(details.shareBackgroundUrl),
})

/** Stores what is needed to recognize the comment later. A repeat keeps the time of the first try. */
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
 * Looks for a comment that was sent. The service doesn't return request ids, so this compares the user's newest
 * comments. Returns "unsure" while the comment may still arrive, and throws if the service can't be asked.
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
