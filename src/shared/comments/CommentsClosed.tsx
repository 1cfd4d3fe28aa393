/*
 * Provides two messages for closed comments, one in place of the comments for visitors and one
 * above them for the author. Both are driven by props alone, and reopening is left to the caller's
 * `onReopen`.
 */
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { EmptyStateView } from '@/ui/states'
import styles from './CommentsClosed.module.css'

/** Shown to visitors if the author has closed the comments. */
export const CommentsClosedNotice = ({ compact, testId }: { compact?: boolean; testId?: string }) => (
  <EmptyStateView
    icon="comments_disabled"
    title="作者已关闭评论区"
    message="暂时看不到评论，也不能发表评论"
    compact={compact}
    testId={testId}
  />
)

/** Shown to the author above the closed comments. */
export function CommentsClosedBanner({ busy, onReopen }: { busy: boolean; onReopen: () => void }) {
  // The banner changes nothing itself: it stays until the caller stops rendering it, and `busy`
  // has to come from the caller while reopening is in progress.
  return (
    <aside className={styles.banner} data-testid="agent-comments-closed-author-banner">
      <span className={styles.emblem}>
        <Icon name="forum" size={18} />
      </span>
      <div className={styles.words}>
        <strong>评论区已关闭，其他人看不到这些评论</strong>
        <p>评论没有删除，关闭期间只能查看，重新打开后全部恢复</p>
      </div>
      <TextButton label="重新打开" height={34} busy={busy} onTap={onReopen} testId="agent-comments-reopen" />
    </aside>
  )
}
