/*
 * Shows one of the author's stories, with its state, counts and buttons. Publishing, taking down
 * and deleting are left to the shared list, which also tells the card when its story is busy.
 * Editing is left to the page, while opening the story is done here.
 */
import { encodePathSegment } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { formatStoryCount, isDraftLike, StoryCover, type StorySummary } from '@/shared/stories'
import { SecondaryButton } from '@/ui/buttons'
import { FormIconButton } from '@/ui/form/FormButtons'
import type { IconName } from '@/ui/Icon'
import { formatMonthDay } from '@/ui/text/times'
import { StoryStatusBadge } from '../StoryStatusBadge'
import type { OwnStories } from './ownStories'
import styles from './workbench.module.css'

/**
 * Button looks for statuses where publishing isn't the next step. A status without an entry falls
 * back to `PUBLISH`, so drafts need none.
 */
const PUBLISHING: Record<string, { label: string; icon: IconName }> = {
  PENDING_REVIEW: { label: '故事审核中', icon: 'hourglass_top' },
  PUBLISHED: { label: '下架故事', icon: 'unpublished' },
}
const PUBLISH = { label: '发布故事', icon: 'publish' } as const

interface WorkbenchStoryCardProps {
  story: StorySummary
  list: OwnStories
  onEdit: () => void
}

export function WorkbenchStoryCard({ story, list, onEdit }: WorkbenchStoryCardProps) {
  const { storyId, title, coverUrl, status, updatedAt, introduction, reviewReason, participantCount, playCount } = story
  // Picks out just this story's flag, so a change to one story doesn't disable the buttons of the
  // others.
  const isWorking = useHolder(list.working, (ids) => ids.has(storyId))
  // Renews the list after the visit, since things like the play count may have changed. It does so
  // quietly, as the user is just coming back to the same list.
  const open = async () => {
    await router.push(`/stories/${encodePathSegment(storyId)}`)
    await list.renew({ quietly: true })
  }
  // While a change is running, the button gets no tap handler. The list ignores a second change as
  // well, so this mainly makes the wait visible.
  const free = (action: () => Promise<void>) => (isWorking ? undefined : () => void action())
  // The open button has no content, so its label names it for screen readers. A story in review
  // can't be published or taken down, but editing and deleting stay available. If there is a
  // review reason, the introduction is marked as short to leave room for it.
  return (
    <article className={styles.card} data-testid={`own-story-${storyId}`}>
      <button type="button" className={styles.open} aria-label={title} onClick={open} />
      <div className={styles.cover}>
        <StoryCover src={coverUrl} />
      </div>
      <div className={styles.words}>
        <h3>{title}</h3>
        <p className={styles.state}>
          <StoryStatusBadge status={status} />
          {updatedAt ? `${formatMonthDay(updatedAt)}更新` : '尚未更新'}
        </p>
        {introduction && (
          <p className={styles.introduction} data-short={reviewReason ? '' : undefined}>
            {introduction}
          </p>
        )}
        {reviewReason && <p className={styles.reason}>{reviewReason}</p>}
        <p className={styles.counts}>
          {participantCount} 位角色 · {formatStoryCount(playCount)} 次进入
        </p>
        <div className={styles.actions}>
          <SecondaryButton label="编辑" icon="edit" height={34} expand={false} onTap={onEdit} />
          <FormIconButton
            {...(PUBLISHING[status] ?? PUBLISH)}
            onTap={status === 'PENDING_REVIEW' ? undefined : free(() => list.togglePublished(story))}
          />
          <span className={styles.delete}>
            <FormIconButton
              icon="delete_outline"
              label={isDraftLike(status) ? '删除草稿' : '删除故事'}
              onTap={free(() => list.remove(story))}
            />
          </span>
        </div>
      </div>
    </article>
  )
}
