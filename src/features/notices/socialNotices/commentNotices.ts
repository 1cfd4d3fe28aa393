/*
 * Joins the paged list of comment notices with what happens when one is opened.
 */
import { pagedHolder } from '@/core/pagedHolder'
import { router } from '@/core/router'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchCommentNotices, sendCommentNoticeRead } from './api'
import type { CommentNotice } from './commentNotice'

export function createCommentNotices() {
  const list = pagedHolder<CommentNotice>({ load: fetchCommentNotices, keyOf: ({ id }) => id })

  async function markRead({ id, read }: CommentNotice) {
    // Opening a read notice again sends no request.
    if (read) return
    const mark = (notices: readonly CommentNotice[]) =>
      notices.map((notice) => (notice.id === id ? { ...notice, read: true } : notice))
    try {
      // The mark shows at once and is taken back if the request fails.
      await list.edit(mark, () => sendCommentNoticeRead(id))
    } catch (error) {
      tellFailure(error, '标记已读失败', () => showToast('标记已读失败'))
    }
  }

  return {
    ...list,
    /** Marks the notice as read and opens its comment. */
    open(notice: CommentNotice) {
      // Not awaited, so a slow or failed request doesn't hold up the page.
      void markRead(notice)
      if (notice.place) void router.push(...notice.place)
    },
  }
}
