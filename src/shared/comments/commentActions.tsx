/*
 * Carries out the actions on a comment: copying, replying, reporting, deleting and pinning.
 * `openCommentActions` works out which actions apply, shows them in a sheet and passes the choice
 * on. The `CommentScene` supplies the list that deletes and pins, the reply callback and whether
 * comments are closed. Deleting and pinning report their result as a toast and don't throw if the
 * list fails.
 */
import { copyText } from '@/platform/clipboard'
import { haptic } from '@/platform/phone'
import { reportContent } from '@/shared/report/contentReport'
import { showToast, tellFailure } from '@/ui/feedback'
import { confirmInDialog, type SheetAction, showActionSheet } from '@/ui/sheets'
import styles from './CommentCard.module.css'
import type { CommentRecord, ReplyTarget } from './comment'
import type { CommentScene } from './commentScene'

/**
 * Threads have one level, so a reply to a reply still points to the top comment. Comment "7" gives
 * `rootId` "7" and no `replyCommentId`; its reply "9" gives "7" and "9".
 */
export const replyTargetOf = ({ id, parentId, author }: CommentRecord): ReplyTarget => ({
  rootId: parentId ?? id,
  replyCommentId: parentId ? id : undefined,
  userName: author.displayName,
  userId: author.userId,
})

export const mayDelete = ({ own, canDelete }: CommentRecord, { isOwnTarget }: CommentScene): boolean =>
  own || canDelete || isOwnTarget

export async function confirmAndDeleteComment(comment: CommentRecord, { list }: CommentScene): Promise<void> {
  const isConfirmed = await confirmInDialog({
    title: '删除评论',
    message: comment.parentId ? '确定要删除这条评论吗？' : '确定要删除这条评论及其所有回复吗？',
    icon: 'delete_outline',
    iconColor: 'var(--error)',
    yes: list.target.type === 'article' ? '确定' : '删除',
    destructive: true,
    yesTestId: 'comment-delete-confirm',
  })
  // Only an explicit yes goes on; other results leave the comment alone.
  if (isConfirmed !== true) return
  try {
    await list.remove(comment)
    showToast('评论已删除')
  } catch (error) {
    tellFailure(error, '删除失败，请稍后重试', showToast)
  }
}

const reportComment = ({ id, author }: CommentRecord) =>
  reportContent({
    kind: 'comment',
    id,
    subject: `${author.displayName.trim() || '这位用户'} 的评论`,
    thank: () => showToast('举报已提交，我们会尽快核查处理'),
  })

type Action = 'copy' | 'reply' | 'report' | 'delete'

const ACTIONS: Record<Action, SheetAction<Action>> = {
  copy: { label: '复制', value: 'copy', icon: 'content_copy', testId: 'comment-action-copy' },
  reply: { label: '回复', value: 'reply', icon: 'reply', testId: 'comment-action-reply' },
  report: { label: '举报', value: 'report', icon: 'flag', testId: 'comment-action-report' },
  delete: {
    label: '删除',
    value: 'delete',
    icon: 'delete_outline',
    destructive: true,
    testId: 'comment-action-delete',
  },
}

/** Opens the menu for a long press on a comment. */
export async function openCommentActions(comment: CommentRecord, scene: CommentScene): Promise<void> {
  haptic('selection')
  const { content, own, id } = comment
  const words = content.trim()
  // The `Record` type makes the compiler demand a condition for each action. Replying needs open
  // comments, and reporting needs a comment by someone else that has an id.
  const offered: Record<Action, boolean> = {
    copy: words !== '',
    reply: !scene.closed,
    report: !own && id !== '',
    delete: mayDelete(comment, scene),
  }
  // The array sets the order in the sheet, with deletion last; the filter only leaves entries out.
  const actions = (['copy', 'reply', 'report', 'delete'] as const).filter((action) => offered[action])
  const action = await showActionSheet<Action>({
    head: words && <p className={styles.quoted}>{words}</p>,
    actions: actions.map((name) => ACTIONS[name]),
  })
  // Copies the content as written, not the trimmed `words`. Without a choice no branch matches and
  // nothing happens.
  if (action === 'copy') showToast((await copyText(content)) ? '已复制' : '复制失败')
  else if (action === 'reply') scene.onReply(replyTargetOf(comment))
  else if (action === 'report') await reportComment(comment)
  else if (action === 'delete') await confirmAndDeleteComment(comment, scene)
}

export async function pinFromMenu(comment: CommentRecord, isPinned: boolean, { list }: CommentScene): Promise<void> {
  try {
    // Awaited before the toast, so success is only announced once the list has finished the
    // change.
    await list.setPinned(comment, isPinned)
    showToast(isPinned ? '已置顶' : '已取消置顶')
  } catch (error) {
    // if the comments were closed, the page itself shows it
    if (!list.closed.get()) tellFailure(error, '置顶失败，请稍后重试', showToast)
  }
}
