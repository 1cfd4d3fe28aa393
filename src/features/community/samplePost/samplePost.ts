/*
 * Runs a post that can be liked, commented on and replied to, with its data in two holders: state
 * for the post and the draft, comments for the paged list. Views watch both and call the returned
 * methods, which replace objects instead of altering them. Waits of about half a second take the
 * place of requests, so the loading and sending states can be seen.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { haptic } from '@/platform/phone'
import {
  CURRENT_USER,
  LAST_PAGE,
  newSampleComment,
  POST_AUTHOR,
  type SampleComment,
  sampleCommentPage,
  sampleLoadedReplies,
} from './sampleComments'

const wait = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

export interface SampleReplyTarget {
  /** The top-level comment that the reply is added to. */
  readonly commentId: string
  readonly nickname: string
}

interface SamplePost {
  readonly createdAt: Date
  readonly pictures: number
  readonly likeCount: number
  readonly liked: boolean
  readonly text: string
  /** The number of pictures in the next comment. */
  readonly attached: number
  readonly replyTo: SampleReplyTarget | undefined
  readonly sending: boolean
}

/** Only exists in memory. Nothing is loaded, sent or stored. */
export function createSamplePost() {
  const state = stateHolder<SamplePost>({
    createdAt: new Date(Date.now() - 3 * 3_600_000),
    pictures: 3,
    likeCount: 2438,
    liked: false,
    text: '',
    attached: 0,
    replyTo: undefined,
    sending: false,
  })
  const comments = pagedHolder<SampleComment>({
    async load(page) {
      await wait(600)
      return { items: sampleCommentPage(page), hasMore: page < LAST_PAGE }
    },
    keyOf: ({ id }) => id,
  })
  // Looks through top-level comments only; an unknown id changes nothing, and the other comments
  // keep their identity.
  const change = (id: string, edit: (comment: SampleComment) => SampleComment) =>
    comments.edit((all) => all.map((comment) => (comment.id === id ? edit(comment) : comment)))

  // The methods reach both holders through the closure and not through this, so they can be passed
  // as bare callbacks, as the card does with post.toggleLike.
  return {
    state: state as Watchable<SamplePost>,
    comments,
    write: (text: string) => state.patch({ text }),
    reply: (replyTo: SampleReplyTarget | undefined) => state.patch({ replyTo }),
    attach: () => state.set((now) => ({ ...now, attached: now.attached + 1 })),
    // Has no lower bound, so call it only while attached is above 0; the input bar offers it only
    // then.
    detach: () => state.set((now) => ({ ...now, attached: now.attached - 1 })),

    toggleLike() {
      haptic('light')
      state.set((now) => ({ ...now, liked: !now.liked, likeCount: now.likeCount + (now.liked ? -1 : 1) }))
    },

    // Flips the value that the caller saw, so two taps on the same drawn comment both expand it
    // instead of cancelling out.
    toggleReplies: ({ id, expanded }: SampleComment) => change(id, (comment) => ({ ...comment, expanded: !expanded })),

    async loadMoreReplies({ id }: SampleComment) {
      await change(id, (comment) => ({ ...comment, loadingReplies: true }))
      await wait(500)
      const loaded = sampleLoadedReplies(id)
      // Clears the flag and adds the replies in one edit. The filter works on the replies as they
      // are after the wait, including one that was sent meanwhile.
      await change(id, (comment) => ({
        ...comment,
        loadingReplies: false,
        replies: [...comment.replies, ...loaded.filter((one) => !comment.replies.some((other) => other.id === one.id))],
      }))
    },

    // The second test would let the post's author delete everything; the two ids differ here, so
    // only the user's own comments pass.
    canDelete: ({ author }: SampleComment) => author.id === CURRENT_USER.id || POST_AUTHOR.id === CURRENT_USER.id,

    remove({ id, parentId }: SampleComment) {
      if (!parentId) return comments.edit((all) => all.filter((comment) => comment.id !== id))
      return change(parentId, (comment) => {
        const replies = comment.replies.filter((reply) => reply.id !== id)
        // This is 0 when the reply was already removed, so deleting it twice lowers the count only
        // once.
        const gone = comment.replies.length - replies.length
        return { ...comment, replies, replyCount: comment.replyCount - gone }
      })
    },

    async send() {
      const { text, attached, replyTo, sending } = state.get()
      if (sending || (!text.trim() && attached === 0)) return
      // emptied at once, so that text which is typed meanwhile isn't lost
      state.patch({ text: '', attached: 0, replyTo: undefined, sending: true })
      await wait(500)
      const comment = newSampleComment({
        id: `new_${Date.now()}`,
        author: CURRENT_USER,
        text: text.trim(),
        pictures: attached,
        replyToName: replyTo?.nickname,
        parentId: replyTo?.commentId,
      })
      // Both branches test by identity, so running the same edit again adds nothing and counts
      // nothing. Comments go to the front, replies to the end.
      if (!replyTo) await comments.edit((all) => (all.includes(comment) ? all : [comment, ...all]))
      else
        await change(replyTo.commentId, (parent) =>
          parent.replies.includes(comment)
            ? parent
            : { ...parent, expanded: true, replyCount: parent.replyCount + 1, replies: [...parent.replies, comment] },
        )
      state.patch({ sending: false })
    },
  }
}

export type SamplePostHolder = ReturnType<typeof createSamplePost>
