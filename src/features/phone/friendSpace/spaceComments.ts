import { isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, type JsonObject, parseJson, readRawText, readText } from '@/core/json'
import { perUser } from '@/core/perUser'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { keepWork } from '@/shared/keptWork'
import { isRefusal, type OutboxEntry, outboxFor, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchSpacePost, type SpaceCommentDraft, sendSpaceComment } from './api'
import type { SpaceComment } from './spacePost'
import { spacePosts } from './spacePosts'

const comments = outboxFor('spaceComment')

const EMPTY: SpaceCommentDraft = { text: '', replyTo: undefined }

export const MOST_COMMENT_LETTERS = 200

/** Also compares the time, because an older comment can have the same text. */
const isSent = ({ author, text, createdAt }: SpaceComment, entry: OutboxEntry): boolean => {
  const sentAt = Number(entry.details.sentAt)
  return !author.isAgent && text === entry.text && (createdAt?.getTime() ?? sentAt) > sentAt - CLOCK_ERROR_MS
}

/**
 * The comments that the user is writing. They outlive the sheet or page, and the text of a comment that wasn't
 * delivered returns to them.
 */
export const spaceComments = perUser(() => {
  const drafts = stateHolder<ReadonlyMap<string, SpaceCommentDraft>>(new Map())
  const sending = stateHolder<ReadonlySet<string>>(new Set())
  const draftOf = (postId: string) => drafts.get().get(postId) ?? EMPTY
  const patch = (postId: string, fields: Partial<SpaceCommentDraft>) =>
    drafts.set((all) => new Map(all).set(postId, { ...draftOf(postId), ...fields }))

  /** Puts the text before what was typed since. */
  function giveBack(postId: string, text: string, fields: JsonObject) {
    const { text: typed, replyTo } = draftOf(postId)
    const answered = asJsonObject(fields.replyTo)
    patch(postId, {
      text: typed.includes(text) ? typed : [text, typed].filter(Boolean).join('\n'),
      replyTo: replyTo ?? (answered && { id: readText(answered.id), name: readText(answered.name) }),
    })
  }
  const write = () => {
    const written = [...drafts.get()].filter(([, { text }]) => text)
    return written.length > 0 ? JSON.stringify(Object.fromEntries(written)) : undefined
  }
  /**
   * Stores the drafts for all posts together. It is never closed, because comments can outlive the sheet in which they
   * were written.
   */
  const kept = keepWork({ onClose: () => () => {} }, { name: () => 'space:comments', state: drafts, write })
  let restoring: Promise<void> | undefined
  async function restore() {
    const left = await kept.start()
    for (const [postId, draft] of Object.entries(asJsonObject(left && parseJson(left)) ?? {})) {
      const fields = asJsonObject(draft)
      if (fields) giveBack(postId, readRawText(fields.text), fields)
    }
  }

  /** The id of the last sent comment, until the page has scrolled to it. */
  let unshownId: string | undefined

  const findOpen = (postId: string) =>
    comments.state.get().filter(({ place, state }) => place === postId && state !== 'sending' && state !== 'returned')

  /**
   * Looks up comments that were sent without a clear answer. They may have arrived, even after a refusal, and can't be
   * deleted, so only the text of the others returns to the input. Returns the keys of those that have arrived.
   */
  async function takeBack(postId: string, known: ReadonlySet<string> = new Set()): Promise<readonly string[]> {
    if (findOpen(postId).length === 0) return []
    const post = await fetchSpacePost(postId).catch(() => undefined)
    const filed: string[] = []
    for (const entry of findOpen(postId)) {
      const comment = post?.comments.find((one) => !known.has(one.id) && isSent(one, entry))
      // If the service can't be asked, don't add the text to what was typed since: it may have arrived, and would be
      // posted again.
      const mustWait = !post && draftOf(postId).text !== ''
      if (comment) {
        filed.push(entry.key)
        void comments.settle(entry.id)
        spacePosts.addComment(postId, comment)
      } else if (!mustWait && comments.take(entry.id)) giveBack(postId, entry.text, entry.details)
    }
    // save it now, because the app may be closing
    kept.update()
    return filed
  }

  return {
    drafts: drafts as Watchable<ReadonlyMap<string, SpaceCommentDraft>>,
    /** The ids of the posts to which a comment is being sent. */
    sending: sending as Watchable<ReadonlySet<string>>,

    /** Call this when the user is about to write a comment. Restores what was written before. */
    async open(postId: string) {
      restoring ??= restore()
      await Promise.all([restoring, comments.ready()])
      if (!sending.get().has(postId)) await takeBack(postId)
    },
    /** Returns true once for each sent comment. The page then scrolls to it. */
    takeUnshown(id: string): boolean {
      if (id !== unshownId) return false
      unshownId = undefined
      return true
    },
    write: (postId: string, text: string) => patch(postId, { text }),
    reply: (postId: string, replyTo: SpaceCommentDraft['replyTo']) => patch(postId, { replyTo }),

    /** Returns true if the comment was posted. Tells the user about failures. */
    async send(postId: string, refusal = '评论失败，请重试'): Promise<boolean> {
      const { replyTo, ...written } = draftOf(postId)
      const text = written.text.trim()
      if (!text || sending.get().has(postId)) return false
      sending.set((ids) => new Set(ids).add(postId))
      patch(postId, EMPTY)
      const key = JSON.stringify([text, replyTo?.id])
      const known = new Set(
        spacePosts.state
          .get()
          .get(postId)
          ?.comments.map(({ id }) => id),
      )
      // for a repeat, it may be the first try that has arrived
      const earlier = comments.state.get().find((entry) => entry.place === postId && entry.key === key)
      const details = { sentAt: earlier?.details.sentAt ?? serviceTime(), ...(replyTo && { replyTo: { ...replyTo } }) }
      const entry = { place: postId, key, text, details }
      try {
        // a repeat has the same id, so the comment is only posted once
        const comment = await setSurely(() =>
          comments.send(entry, ({ id }) => {
            // The outbox stores the text now. If it also stayed in the drafts, it would be posted twice after a
            // restart.
            kept.update()
            return sendSpaceComment(postId, { text, replyTo }, id)
          }),
        )
        unshownId = comment.id
        spacePosts.addComment(postId, comment)
        spacePosts.follow(postId)
        void takeBack(postId)
        return true
      } catch (error) {
        if ((await takeBack(postId, known)).includes(key)) return true
        void spacePosts.renew(postId)
        if (isRefusal(error)) tellFailure(error, refusal, showToast)
        else if (!isFailureTold(error)) showToast('没等到回应，评论可能已经发出。再发一次不会重复', { long: true })
        return false
      } finally {
        sending.set((ids) => new Set([...ids].filter((other) => other !== postId)))
      }
    },
  }
})
