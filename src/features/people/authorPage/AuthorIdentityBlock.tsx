/*
 * Draws the head of an author's page: avatar, name, title, ID and the subscribe and follow
 * buttons. The profile decides which of these appear, and the block keeps no state of its own. The
 * follow flag and its busy state come from the parent, and a tap goes back to it through
 * `onFollow`. The subscribe button needs just the author's ID, because it loads its own state.
 */
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './AuthorIdentityBlock.module.css'
import { AuthorSubscribeButton } from './AuthorSubscribeButton'
import type { AuthorProfile } from './authorProfile'

interface AuthorIdentityBlockProps {
  profile: AuthorProfile
  authorId: string
  /**
   * Kept apart from `profile.following`, the service's record: the parent passes the value of
   * `useFollowing`, so a tap shows before the profile is reloaded.
   */
  following: boolean
  followBusy: boolean
  onFollow: () => void
}

export function AuthorIdentityBlock(props: AuthorIdentityBlockProps) {
  const { profile, authorId, following, followBusy, onFollow } = props
  // A deleted account keeps the placeholder avatar, the name and the deleted mark. If the viewer
  // has blocked the author, a plain label replaces both buttons, and unblocking goes through the
  // page's corner menu.
  const { deleted, isSelf, blockedByViewer, title } = profile
  return (
    <header className={styles.block}>
      <span className={styles.avatar}>
        <FramedAvatar
          src={profile.avatarUrl}
          size={84}
          frameId={profile.frameKey}
          frameUrl={profile.frameUrl}
          animatedUrl={profile.frameAnimatedUrl}
          placeholderIcon={deleted ? 'person_off' : 'person'}
        />
      </span>
      <div className={styles.words}>
        <p className={styles.title}>
          <span className={styles.name}>{profile.name}</span>
          {deleted ? (
            <span className={styles.deleted}>
              <Icon name="person_off" size={12} />
              账号已注销
            </span>
          ) : (
            <span className={styles.author}>作者</span>
          )}
        </p>
        {title && <TitleBadge title={title} />}
        {!deleted && (
          <p className={styles.id}>
            <Icon name="badge" size={13} />
            <span>{profile.displayId || profile.userId || '暂无作者 ID'}</span>
          </p>
        )}
        {!isSelf && !deleted && (
          <div className={styles.actions}>
            {blockedByViewer ? (
              <span className={styles.blocked}>已拉黑</span>
            ) : (
              <>
                <AuthorSubscribeButton authorId={authorId} />
                <AuthorFollowButton following={following} busy={followBusy} onTap={onFollow} />
              </>
            )}
          </div>
        )}
      </div>
    </header>
  )
}

/**
 * Shows what it is given: a tap changes nothing here until the parent passes a new `following` or
 * `busy`.
 */
const AuthorFollowButton = (props: { following: boolean; busy: boolean; onTap: () => void }) => {
  const label = props.following ? '已关注' : '关注'
  return (
    <ActionButton
      label={label}
      className={props.following ? `${styles.follow} ${styles.following}` : styles.follow}
      spinnerSize={14}
      busy={props.busy}
      onTap={props.onTap}
      testId="author-follow"
    >
      <span>{label}</span>
    </ActionButton>
  )
}
