/*
 * Sizes a contact's picture and its text fallback from one radius, so that both scale together.
 */
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import styles from './PhoneAvatar.module.css'

interface PhoneAvatarProps {
  name: string
  avatarUrl: string | undefined
  /**
   * Half the side length: 20 gives a 40 by 40 picture and a fallback character of 17 pixels.
   */
  radius: number
}

/** A contact's picture, or the first character of the name. */
export const PhoneAvatar = ({ name, avatarUrl, radius }: PhoneAvatarProps) => (
  <CachedImageView
    src={avatarUrl ?? ''}
    variant="thumb"
    className={styles.avatar}
    width={radius * 2}
    height={radius * 2}
    errorView={<span style={{ fontSize: radius * 0.85 }}>{graphemes(name)[0] ?? '?'}</span>}
  />
)
