/*
 * Draws one blocked user with a button for unblocking. It holds no state and asks nothing itself:
 * the page passes in `busy` and handles `onUnblock`.
 */
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { IconButton } from '@/ui/buttons'
import styles from './BlockedUsersPage.module.css'
import { type BlockedUser, blockedAtText } from './blockedUser'

interface BlockedUserRowProps {
  user: BlockedUser
  /** The user is being unblocked. */
  busy: boolean
  onUnblock: () => void
}

export function BlockedUserRow({ user, busy, onUnblock }: BlockedUserRowProps) {
  // A deleted account gets another placeholder icon, and a notice in place of the blocking date,
  // so `blockedAtText` isn't called for it. The unblock button stays in both cases.
  const { userName, avatarUrl, avatarFrameKey, avatarFrameUrl, accountDeleted } = user
  return (
    <li className={styles.row}>
      <FramedAvatar
        src={avatarUrl}
        size={58}
        frameId={avatarFrameKey}
        frameUrl={avatarFrameUrl}
        placeholderIcon={accountDeleted ? 'person_off' : 'person'}
        decorations={false}
      />
      <div className={styles.words}>
        <p className={styles.name}>{userName}</p>
        <p className={styles.since}>{accountDeleted ? '账号已注销' : `拉黑于 ${blockedAtText(user)}`}</p>
      </div>
      <IconButton icon="how_to_reg" label="解除拉黑" color="#ff7a8a" busy={busy} onTap={onUnblock} />
    </li>
  )
}
