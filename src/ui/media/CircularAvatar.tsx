import { textOf } from '@/core/json'
import { Icon } from '../Icon'
import { CachedImageView } from './CachedImageView'
import styles from './CircularAvatar.module.css'

interface CircularAvatarProps {
  /** any value of a record; the icon is shown if it is empty */
  picture: unknown
  radius: number
}

export function CircularAvatar({ picture, radius }: CircularAvatarProps) {
  return (
    <CachedImageView
      src={textOf(picture)}
      variant="thumb"
      className={styles.circle}
      width={radius * 2}
      height={radius * 2}
      errorView={<Icon name="person" size={radius * 1.2} />}
    />
  )
}
