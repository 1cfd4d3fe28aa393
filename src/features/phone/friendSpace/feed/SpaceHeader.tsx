/*
 * Shows the banner above the posts, with the user's picture, name and counts. It loads no records
 * itself: everything comes in as props, and a missing picture falls back to a person icon.
 */
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './SpaceHeader.module.css'

interface SpaceHeaderProps {
  postCount: number
  /** Undefined until the friends are loaded. */
  friendCount: number | undefined
  name: string
  avatarUrl: string | undefined
}

export function SpaceHeader({ postCount, friendCount, name, avatarUrl }: SpaceHeaderProps) {
  // Serves both while the picture loads and when it can't be shown. The label names the person,
  // since the icon alone wouldn't tell a screen reader whose picture it is.
  const nobody = (
    <span className={styles.nobody} role="img" aria-label={`${name}的头像`}>
      <Icon name="person" size={32} />
    </span>
  )
  // The friend count is compared with undefined, not tested for truth, so that a count of 0 is
  // still shown.
  return (
    <header className={styles.card}>
      <div className={styles.banner}>
        <h2>澜汀空间</h2>
        <p>记录你和智能体好友的日常</p>
      </div>
      <div className={styles.row}>
        <span className={styles.frame}>
          <CachedImageView
            src={avatarUrl ?? ''}
            variant="thumb"
            width={62}
            height={62}
            style={{ borderRadius: '50%' }}
            placeholder={nobody}
            errorView={nobody}
          />
        </span>
        <span className={styles.names}>
          <b>{name}</b>
          <span>和智能体好友保持互动</span>
        </span>
        <Stat value={postCount} label="动态" />
        {friendCount !== undefined && <Stat value={friendCount} label="好友" />}
      </div>
    </header>
  )
}

const Stat = ({ value, label }: { value: number; label: string }) => (
  <span className={styles.stat}>
    <b>{value}</b>
    {label}
  </span>
)
