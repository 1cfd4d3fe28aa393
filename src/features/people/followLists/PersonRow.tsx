/*
 * Draws one person of a list: avatar, name and title open the author page, and a button beside
 * them follows or unfollows. The record only gives the starting state; the label comes from
 * `useFollowing`, so an unfollowed user keeps the row while the button changes.
 */
import { router } from '@/core/router'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { useFollowing } from '@/shared/people/follow'
import { toggleFollow } from '@/shared/people/toggleFollow'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { ActionButton, Tappable } from '@/ui/buttons'
import type { ListedPerson } from './listedPerson'
import styles from './PersonRow.module.css'

export function PersonRow({ person, followLabel }: { person: ListedPerson; followLabel: string }) {
  const { userId, userName, title, deleted } = person
  // For a deleted account the button depends on this value, not on `person.followed`: once the
  // user is unfollowed, `following || !deleted` is false and the button disappears, so the account
  // can't be followed again from here.
  const { following, busy } = useFollowing(userId, person.followed)
  return (
    <li className={styles.row}>
      <Tappable
        className={styles.person}
        testId={`person-${userId}`}
        onTap={deleted ? undefined : () => void router.push('/authorPage', userId)}
      >
        <FramedAvatar
          src={person.avatarUrl}
          size={54}
          frameId={person.avatarFrameKey}
          frameUrl={person.avatarFrameUrl}
          placeholderIcon={deleted ? 'person_off' : 'person'}
        />
        <span className={styles.words}>
          <span className={styles.name}>{userName}</span>
          {title && <TitleBadge title={title} compact />}
        </span>
      </Tappable>
      {/* deleted accounts can only be unfollowed */}
      {(following || !deleted) && (
        <ActionButton
          label={following ? '已关注' : followLabel}
          className={styles.follow}
          spinnerSize={13}
          busy={busy}
          onTap={() => void toggleFollow(userId, following)}
        >
          <span data-following={following ? '' : undefined}>{following ? '已关注' : followLabel}</span>
        </ActionButton>
      )}
    </li>
  )
}
