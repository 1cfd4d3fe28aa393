/*
 * Draws the author's avatar, name and title with the date of the agent's creation, all as one
 * button to the author's page. Two flags from the loaded detail mark an author who is gone, which
 * changes the right edge of the card and turns the button off.
 */
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import type { AgentDetail } from '@/shared/agents'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { Icon } from '@/ui/Icon'
import styles from './CreatorCard.module.css'

/** Shows the author and opens their page, unless the author is gone. */
export function CreatorCard({ detail }: { detail: AgentDetail }) {
  const { authorId, authorName, authorTitle, authorReleased, authorDeleted } = detail
  // Either flag is enough to disable the card and hide the title. If both are set,
  // `authorReleased` wins, so the card says that the author has left and not that the account was
  // deleted.
  const isGone = authorReleased || authorDeleted
  // Doesn't check `isGone` itself, because a disabled button gets no clicks.
  const open = () => {
    haptic('selection')
    void router.push('/authorPage', authorId)
  }
  return (
    <button type="button" className={styles.card} disabled={isGone} aria-label={`${authorName}的主页`} onClick={open}>
      <FramedAvatar
        src={detail.authorAvatarUrl}
        size={56}
        frameId={detail.authorAvatarFrameKey}
        frameUrl={detail.authorAvatarFrameUrl}
      />
      <span className={styles.words}>
        <span className={styles.title}>
          <span className={styles.name}>{authorName}</span>
          {!isGone && authorTitle && <TitleBadge title={authorTitle} compact />}
        </span>
        <span className={styles.since}>创建于 {detail.createAt}</span>
      </span>
      {isGone ? (
        <span className={styles.gone}>
          <Icon name={authorReleased ? 'link_off' : 'person_off'} size={14} />
          {authorReleased ? '作者已离开' : '账号已注销'}
        </span>
      ) : (
        <span className={styles.arrow}>
          <Icon name="chevron_right" size={20} />
        </span>
      )}
    </button>
  )
}
