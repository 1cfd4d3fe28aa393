import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { isCommentsClosed, isGone } from '@/core/refusals'
import { haptic } from '@/platform/phone'
import { deleteComment, fetchComments, fetchReplies, locateComment, pinComment, voteComment } from './api'
import {
  type CommentLocation,
  type CommentRecord,
  type CommentTarget,
  type CommentThread,
  startThread,
} from './comment'
import { countedComment } from './commentCounts'

const REPLIES_AT_ONCE = 3
/** If no more than this many replies come before the wanted one, all of them are loaded with it. */
const MOST_REPLIES = 200

type Rows = readonly CommentThread[]

/** Where loading starts: at the first page, or at the comment that the page was opened for. */
interface Start {
  page: number
  readonly at: CommentLocation | undefined
}

/** The comments on a post, an agent or a story, with their replies. */
export function createCommentList(target: CommentTarget) {
  const closed = stateHolder(false)
  const removed = stateHolder<CommentRecord | undefined>(undefined)
  let wanted: CommentLocation | undefined
  let locating: Promise<boolean> | undefined
  /** Comments whose like is being changed. The service only toggles it, so a second request would undo the first. */
  const liking = new Set<string>()
  /** The user's new replies that `loaded` doesn't count, because the service hasn't sent them. */
  const justWritten = new Set<string>()

  const list = pagedHolder<CommentThread, Start>({
    query: () => ({ page: wanted ? wanted.parentPage - 1 : 0, at: wanted }),
    async load(page, start) {
      const answer = await fetchComments(target, start.page + page)
      if (!start.at || page > 0) return answer
      const items = await openAt(answer.items, start.at)
      if (items) return { ...answer, items }
      start.page = 0
      return fetchComments(target, 0)
    },
    keyOf: ({ comment }) => comment.id,
  })

  /** Loads the replies up to the wanted one. Returns undefined if it isn't there. */
  async function openAt(threads: Rows, { commentId, rootId, replyOffset }: CommentLocation): Promise<Rows | undefined> {
    const root = threads.find(({ comment }) => comment.id === rootId)
    if (!root || commentId === rootId) return root && threads
    const isNear = replyOffset < MOST_REPLIES
    const offset = isNear ? 0 : replyOffset
    const replies = await fetchReplies(target, rootId, offset, isNear ? replyOffset + 1 : 1)
    if (!replies.some(({ id }) => id === commentId)) return undefined
    const opened = { ...root, replies, loaded: offset + replies.length, expanded: true }
    return threads.map((thread) => (thread === root ? opened : thread))
  }

  const changeThread = (rootId: string, change: (thread: CommentThread) => CommentThread) => (threads: Rows) =>
    threads.map((thread) => (thread.comment.id === rootId ? change(thread) : thread))

  const changeComment = ({ id, parentId }: CommentRecord, change: (comment: CommentRecord) => CommentRecord) =>
    changeThread(parentId ?? id, (thread) => {
      if (!parentId) return { ...thread, comment: change(thread.comment) }
      return { ...thread, replies: thread.replies.map((reply) => (reply.id === id ? change(reply) : reply)) }
    })

  async function drop(comment: CommentRecord) {
    const { id, parentId } = comment
    const fetched = justWritten.has(id) ? 0 : 1
    if (!parentId) {
      countedComment.set({ target, by: -1 })
      await list.edit((threads) => threads.filter((thread) => thread.comment.id !== id))
    } else
      await list.edit(
        changeThread(parentId, (thread) => {
          const replies = thread.replies.filter((reply) => reply.id !== id)
          if (replies.length === thread.replies.length) return thread
          const { total, loaded } = thread
          return { ...thread, replies, total: Math.max(0, total - 1), loaded: Math.max(0, loaded - fetched) }
        }),
      )
    removed.set(comment)
  }

  /** After a failed change, shows what the service has now. */
  function lookAgain(comment: CommentRecord, error: unknown) {
    if (isCommentsClosed(error)) closed.set(true)
    else if (isGone(error)) void drop(comment)
    else void list.renew({ quietly: true })
  }

  async function loadMoreReplies(rootId: string) {
    const thread = list.state.get().items.find(({ comment }) => comment.id === rootId)
    if (!thread || thread.loading || thread.loaded >= thread.total) return
    const offset = thread.loaded
    const fill = (fetched: readonly CommentRecord[]) => (now: CommentThread) => {
      // the list was reloaded meanwhile and starts again with the first replies
      if (now.loaded !== offset) return { ...now, loading: false }
      const known = new Set(now.replies.map(({ id }) => id))
      const replies = [...now.replies, ...fetched.filter(({ id }) => !known.has(id))]
      return { ...now, loading: false, replies, loaded: fetched.length > 0 ? offset + fetched.length : now.total }
    }
    await list.edit(changeThread(rootId, (now) => ({ ...now, loading: true })))
    try {
      const fetched = await fetchReplies(target, rootId, offset, REPLIES_AT_ONCE)
      await list.edit(changeThread(rootId, fill(fetched)))
    } catch (error) {
      console.debug('回复加载失败：', error)
      await list.edit(changeThread(rootId, (now) => ({ ...now, loading: false })))
    }
  }

  async function locate(commentId: string): Promise<boolean> {
    const location = await locateComment(target, commentId).catch(() => undefined)
    if (!location) return false
    wanted = location
    const opening = list.refresh()
    wanted = undefined
    await opening
    const root = list.state.get().items.find(({ comment }) => comment.id === location.rootId)
    return root?.comment.id === commentId || root?.replies.some(({ id }) => id === commentId) === true
  }

  return {
    ...list,
    target,
    /** True if the service has said that the author has closed the comments. */
    closed: closed as Watchable<boolean>,
    /** The comment that was last removed from the list, no matter who deleted it. */
    removed: removed as Watchable<CommentRecord | undefined>,

    async ensure() {
      await locating
      await list.ensure()
    },

    /** Opens the list at a comment. Returns false if it no longer exists; the list then opens as usual. */
    async openAt(commentId: string): Promise<boolean> {
      locating = locate(commentId)
      const isFound = await locating
      await list.ensure()
      return isFound
    },

    loadMoreReplies,

    async toggleReplies({ comment, expanded, replies, loaded, total }: CommentThread) {
      await list.edit(changeThread(comment.id, (thread) => ({ ...thread, expanded: !expanded })))
      if (!expanded && replies.length <= REPLIES_AT_ONCE && loaded < total) await loadMoreReplies(comment.id)
    },

    /** Shows a comment of the user that the service has accepted. */
    async add(comment: CommentRecord) {
      const { id, parentId } = comment
      if (!parentId) {
        countedComment.set({ target, by: 1 })
        return list.edit((threads) =>
          threads.some((thread) => thread.comment.id === id) ? threads : [startThread(comment), ...threads],
        )
      }
      await list.edit(
        changeThread(parentId, (thread) => {
          const { replies, total, loaded } = thread
          if (replies.some((reply) => reply.id === id)) return { ...thread, expanded: true }
          // if all replies were loaded, the new one counts as loaded, too
          const isWhole = loaded >= total
          if (!isWhole) justWritten.add(id)
          const counts = { total: total + 1, loaded: isWhole ? total + 1 : loaded }
          return { ...thread, ...counts, expanded: true, replies: [...replies, comment] }
        }),
      )
    },

    /** Throws if the service refuses. */
    async remove(comment: CommentRecord) {
      await deleteComment(comment.id)
      await drop(comment)
    },

    /** Only one comment can be pinned at a time. Throws if the service refuses. */
    async setPinned(pinning: CommentRecord, isPinned: boolean) {
      const { id } = pinning
      try {
        await pinComment(id, isPinned)
      } catch (error) {
        lookAgain(pinning, error)
        throw error
      }
      await list.edit((threads) =>
        threads.map((thread) => {
          const pinned = isPinned && thread.comment.id === id
          return thread.comment.pinned === pinned ? thread : { ...thread, comment: { ...thread.comment, pinned } }
        }),
      )
    },

    async toggleLike(comment: CommentRecord) {
      const { id } = comment
      if (!id || liking.has(id)) return
      haptic('light')
      liking.add(id)
      const liked = !comment.liked
      const turn = (now: CommentRecord) =>
        now.liked === liked ? now : { ...now, liked, likeCount: Math.max(0, now.likeCount + (liked ? 1 : -1)) }
      try {
        await list.edit(changeComment(comment, turn), () => voteComment(target, id))
      } catch (error) {
        console.debug('点赞失败：', error)
        lookAgain(comment, error)
      } finally {
        liking.delete(id)
      }
    },

    /** Call this when the author has opened the comments again. */
    reopen() {
      closed.set(false)
      return list.refresh()
    },
  }
}

export type CommentList = ReturnType<typeof createCommentList>
