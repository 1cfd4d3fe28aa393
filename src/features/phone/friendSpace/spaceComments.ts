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

/** Lists needn't show all that was said: an older comment may read the same. */
const isSent = ({ author, text, createdAt }: SpaceComment, entry: OutboxEntry): boolean => {
  const sentAt = Number(entry.details.sentAt)
  return !author.isAgent && text === entry.text && (createdAt?.getTime() ?? sentAt) > sentAt - CLOCK_ERROR_MS
}

/**
 * What the user is writing under posts. It outlives the sheet or page in which it is written, and words that didn't
 * arrive stand there again.
 */
export const spaceComments = perUser(() => {
  const drafts = stateHolder<ReadonlyMap<string, SpaceCommentDraft>>(new Map())
  const sending = stateHolder<ReadonlySet<string>>(new Set())
  const draftOf = (postId: string) => drafts.get().get(postId) ?? EMPTY
  const patch = (postId: string, fields: Partial<SpaceCommentDraft>) =>
    drafts.set((all) => new Map(all).set(postId, { ...draftOf(postId), ...fields }))

  /** In front of what was typed since. */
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
  /** One for all posts, and for as long as the user is signed in: a comment may outlive the sheet it was written in. */
  const kept = keepWork({ onClose: () => () => {} }, { name: () => 'space:comments', state: drafts, write })
  let restoring: Promise<void> | undefined
  async function restore() {
    const left = await kept.start()
    for (const [postId, draft] of Object.entries(asJsonObject(left && parseJson(left)) ?? {})) {
      const fields = asJsonObject(draft)
      if (fields) giveBack(postId, readRawText(fields.text), fields)
    }
  }

  /** The comment that was sent last, until somebody has shown it. */
  let unshownId: string | undefined

  const findOpen = (postId: string) =>
    comments.state.get().filter(({ place, state }) => place === postId && state !== 'sending' && state !== 'returned')

  /**
   * What was sent without a clear answer may stand there all the same, whatever was said to it, and nobody can take it
   * back from under a post: only the rest belongs to the user again. Answers the keys of what stands there.
   */
  async function takeBack(postId: string, known: ReadonlySet<string> = new Set()): Promise<readonly string[]> {
    if (findOpen(postId).length === 0) return []
    const post = await fetchSpacePost(postId).catch(() => undefined)
    const filed: string[] = []
    for (const entry of findOpen(postId)) {
      const comment = post?.comments.find((one) => !known.has(one.id) && isSent(one, entry))
      // joined to what is typed by now it could stand there twice: it waits until the service can be asked
      const mustWait = !post && draftOf(postId).text !== ''
      if (comment) {
        filed.push(entry.key)
        void comments.settle(entry.id)
        spacePosts.addComment(postId, comment)
      } else if (!mustWait && comments.take(entry.id)) giveBack(postId, entry.text, entry.details)
    }
    // at once: the app may be on its way out
    kept.update()
    return filed
  }

  return {
    drafts: drafts as Watchable<ReadonlyMap<string, SpaceCommentDraft>>,
    /** Posts under which a comment is on its way. */
    sending: sending as Watchable<ReadonlySet<string>>,

    /** Somebody is about to write there. */
    async open(postId: string) {
      restoring ??= restore()
      await Promise.all([restoring, comments.ready()])
      if (!sending.get().has(postId)) await takeBack(postId)
    },
    /** True once for each comment that was sent: where it stands it comes into view. */
    takeUnshown(id: string): boolean {
      if (id !== unshownId) return false
      unshownId = undefined
      return true
    },
    write: (postId: string, text: string) => patch(postId, { text }),
    reply: (postId: string, replyTo: SpaceCommentDraft['replyTo']) => patch(postId, { replyTo }),

    /** True when it stands under the post. Says itself what went wrong. */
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
      // the first try may be the one that has arrived
      const earlier = comments.state.get().find((entry) => entry.place === postId && entry.key === key)
      const details = { sentAt: earlier?.details.sentAt ?? serviceTime(), ...(replyTo && { replyTo: { ...replyTo } }) }
      const entry = { place: postId, key, text, details }
      try {
        // once more under the same id, should the answer get lost: it is filed once
        const comment = await setSurely(() =>
          comments.send(entry, ({ id }) => {
            // an app that ends now would find the words here as well, and file them as new ones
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
