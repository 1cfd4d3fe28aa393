import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, type JsonObject, parseJson, readRawText, readText } from '@/core/json'
import { perUser } from '@/core/perUser'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { keepWork } from '@/shared/keptWork'
import { isRefusal, outboxFor, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchSpacePost, type SpaceCommentDraft, sendSpaceComment } from './api'
import type { SpaceComment } from './spacePost'
import { spacePosts } from './spacePosts'

const comments = outboxFor('spaceComment')

const EMPTY: SpaceCommentDraft = { text: '', replyTo: undefined }

export const MOST_COMMENT_LETTERS = 200

/** The comment may stand there all the same, whatever was answered: nobody can take it back from under a post. */
async function findFiled(
  postId: string,
  text: string,
  { known, sentAt }: { known: ReadonlySet<string>; sentAt: number },
): Promise<SpaceComment | undefined> {
  const post = await fetchSpacePost(postId).catch(() => undefined)
  // lists needn't show all that was said: an older comment may read the same
  const isNew = ({ id, createdAt }: SpaceComment) =>
    !known.has(id) && (createdAt?.getTime() ?? sentAt) > sentAt - CLOCK_ERROR_MS
  return post?.comments.find((comment) => !comment.author.isAgent && comment.text === text && isNew(comment))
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

  function takeBack(postId: string) {
    for (const { id, place, text, details } of comments.state.get())
      if (place === postId && comments.take(id)) giveBack(postId, text, details)
    // at once: the app may be on its way out
    kept.update()
  }

  return {
    drafts: drafts as Watchable<ReadonlyMap<string, SpaceCommentDraft>>,
    /** Posts under which a comment is on its way. */
    sending: sending as Watchable<ReadonlySet<string>>,

    /** Somebody is about to write there. */
    async open(postId: string) {
      restoring ??= restore()
      await Promise.all([restoring, comments.ready()])
      if (!sending.get().has(postId)) takeBack(postId)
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
      const sentAt = serviceTime()
      const entry = { place: postId, key, text, details: replyTo ? { replyTo: { ...replyTo } } : {} }
      try {
        // once more under the same id, should the answer get lost: it is filed once
        const comment = await setSurely(() =>
          comments.send(entry, ({ id }) => sendSpaceComment(postId, { text, replyTo }, id)),
        )
        spacePosts.addComment(postId, comment)
        return true
      } catch (error) {
        const filed = await findFiled(postId, text, { known, sentAt })
        if (filed) {
          for (const { id, place, key: own } of comments.state.get())
            if (place === postId && own === key) comments.settle(id)
          spacePosts.addComment(postId, filed)
          return true
        }
        takeBack(postId)
        if (isRefusal(error)) tellFailure(error, refusal, showToast)
        else showToast('没等到回应，评论可能已经发出。再发一次不会重复', { long: true })
        return false
      } finally {
        sending.set((ids) => new Set([...ids].filter((other) => other !== postId)))
      }
    },
  }
})
