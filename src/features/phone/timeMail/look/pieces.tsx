/*
 * Small building blocks that the time mail pages share: an avatar, an icon tile, a status chip and
 * a button. The chip and the tile take their color from a tone class in the shared look
 * stylesheet, so a status decides its color through `letterStatusStyle` and not here.
 */
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { letterStatusStyle, type MailTone, type TimeMailLetter } from '../letter'
import look from './mailLook.module.css'
import styles from './pieces.module.css'

interface TimeMailAvatarProps {
  src: string
  size: number
  isUnread?: boolean
}

export function TimeMailAvatar({ src, size, isUnread = false }: TimeMailAvatarProps) {
  // Serves two cases: an agent without a picture shows it from the start, and one whose picture
  // fails shows it afterwards. While an existing picture loads, a blank element is shown instead.
  const nobody = <Icon name="person" size={size * 0.55} color="var(--text-secondary)" />
  return (
    <span className={styles.avatar} style={{ width: size, height: size }} data-unread={isUnread ? '' : undefined}>
      <CachedImageView
        src={src}
        variant="thumb"
        width={size - 2}
        height={size - 2}
        placeholder={src ? <i /> : nobody}
        errorView={nobody}
      />
    </span>
  )
}

/** An icon on a background in its own color. */
export const ToneTile = ({ icon, tone }: { icon: IconName; tone: MailTone }) => (
  <span className={`${look[tone]} ${styles.tile}`}>
    <Icon name={icon} size={20} />
  </span>
)

export function LetterStatusChip({ letter }: { letter: TimeMailLetter }) {
  const { label, icon, tone } = letterStatusStyle(letter)
  return (
    <span className={`${look[tone]} ${styles.chip}`}>
      <Icon name={icon} size={13} />
      <span>{label}</span>
    </span>
  )
}

interface TimeMailActionButtonProps {
  label: string
  icon: IconName
  /**
   * Has to be passed even if it is undefined, so a caller can't forget the handler by accident.
   */
  onTap: (() => void) | undefined
  busy?: boolean
  width?: number
  testId?: string
}

export const TimeMailActionButton = ({ icon, width, ...action }: TimeMailActionButtonProps) => (
  <ActionButton {...action} className={styles.action} style={{ width }}>
    <Icon name={icon} size={18} />
    <span>{action.label}</span>
  </ActionButton>
)
