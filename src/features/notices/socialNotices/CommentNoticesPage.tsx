/*
 * Lists the comment notices page by page, with views for loading, an empty list and a failed load.
 * The holder from `createCommentNotices` supplies both the list and the tap: `open` marks the
 * notice as read and goes to its comment. The changed notice then comes back through the list, and
 * its card loses the unread mark. The cards only display what `readCommentNotice` has already
 * worked out, such as the text for a deleted comment.
 */
import { apiErrorTextOr } from '@/core/api'
import { usePageHolder } from '@/core/router'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon, type IconName } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { formatAge, formatMonthDayTime } from '@/ui/text/times'
import styles from './CommentNoticesPage.module.css'
import type { CommentNotice, NoticeTarget } from './commentNotice'
import { createCommentNotices } from './commentNotices'

const AGES = { days: 7, date: formatMonthDayTime }

/**
 * The Record type demands an entry for every `NoticeTarget`, so a new target doesn't compile until
 * it has a label and an icon. The label must fit inside both sentences of the card, as in
 * "评论了你的故事" and "回复了你在故事下的评论".
 */
const TARGETS: Record<NoticeTarget, { label: string; icon: IconName }> = {
  story: { label: '故事', icon: 'menu_book' },
  post: { label: '帖子', icon: 'article' },
  phoneAgent: { label: '微聊智能体', icon: 'chat_bubble' },
  agent: { label: '智能体', icon: 'smart_toy' },
}

/** Comments on what the user has created, and replies to the user's comments. */
export default function CommentNoticesPage() {
  // Takes the function that makes the holder, not a finished holder.
  const notices = usePageHolder(createCommentNotices)
  return (
    <PageFrame title="评论通知" onRefresh={notices.refresh}>
      <PagedList
        list={notices}
        loading={<NoticesSkeleton />}
        empty={
          <EmptyStateView
            icon="forum"
            title="暂无评论通知"
            message="当有人评论你的智能体、帖子，或者回复你的评论时，会显示在这里"
          />
        }
        failed={(error, retry) => (
          <LoadErrorView title="评论通知加载失败" message={apiErrorTextOr(error, '请稍后重试')} onRetry={retry} />
        )}
        failedText="加载更多失败，点击重试"
        end=""
      >
        {(items) => (
          <ul className={styles.list}>
            {items.map((notice) => (
              <li key={notice.id}>
                <CommentNoticeCard notice={notice} onTap={() => notices.open(notice)} />
              </li>
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}

/**
 * The card can be tapped even when the comment is deleted. Such a notice has no `place`, so the
 * tap marks it as read and opens nothing.
 */
function CommentNoticeCard({ notice, onTap }: { notice: CommentNotice; onTap: () => void }) {
  // `sourceTitle` is empty for posts and for deleted comments, and the last line then shows the
  // label alone. `content` may be blank too, and a general sentence takes its place.
  const { person, isReply, read, content, commentDeleted, sourceTitle } = notice
  const { label, icon } = TARGETS[notice.target]
  // The data attributes are either an empty string or undefined. React leaves out an undefined
  // attribute but would write `false` as the text "false", and a style that asks for the mere
  // presence of the attribute would then match read notices too.
  return (
    <button
      type="button"
      className={styles.card}
      data-unread={read ? undefined : ''}
      data-gone={commentDeleted ? '' : undefined}
      data-testid={`comment-notice-${notice.id}`}
      onClick={onTap}
    >
      <span className={styles.ring}>
        <FramedAvatar src={person.avatarUrl} frameId={person.frameKey} frameUrl={person.frameUrl} size={48} />
      </span>
      <span className={styles.body}>
        <span className={styles.event}>
          <b>{person.name}</b> {isReply ? `回复了你在${label}下的评论` : `评论了你的${label}`}
        </span>
        {person.deleted && <span className={styles.closed}>账号已注销</span>}
        {person.title && <TitleBadge title={person.title} compact />}
        <time className={styles.time}>{formatAge(notice.createdAt, AGES)}</time>
        <span className={styles.quote}>{content.trim() || '对方留下了一条评论'}</span>
        <span className={styles.target}>{sourceTitle ? `${label}：${sourceTitle}` : label}</span>
      </span>
      <span className={styles.tile}>
        <Icon name={commentDeleted ? 'delete_outline' : icon} size={18} label={read ? undefined : '未读'} />
      </span>
    </button>
  )
}

/**
 * Uses the same list and card classes as the real notices, so that the layout changes little when
 * they arrive.
 */
const NoticesSkeleton = () => (
  <div className={styles.list} role="status" aria-label="加载中">
    {[1, 2, 3, 4, 5, 6, 7, 8].map((place) => (
      <div key={place} className={styles.card}>
        <SkeletonBox width={52} height={52} shape="circle" />
        <div className={styles.body}>
          <SkeletonBox width="min(180px, 100%)" height={20} />
          <SkeletonBox width={90} height={14} />
          <SkeletonBox height={50} cornerRadius={15} />
          <SkeletonBox width={140} height={28} cornerRadius={14} />
        </div>
      </div>
    ))}
  </div>
)
