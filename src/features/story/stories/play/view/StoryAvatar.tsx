import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import styles from './timeline.module.css'

interface StoryAvatarProps {
  picture: string
  name: string
  size: number
  /** A circle instead of a rounded square. */
  round?: boolean
}

/** A character's picture, or the first letter of the name. */
export function StoryAvatar({ picture, name, size, round }: StoryAvatarProps) {
  const letter = graphemes(name.trim())[0] ?? '角'
  const style = { width: size, height: size, fontSize: size * 0.38, borderRadius: round ? '50%' : undefined }
  return (
    <span className={styles.avatar} style={style} aria-hidden="true">
      {picture.trim() ? (
        <CachedImageView src={picture} variant="thumb" width={size} height={size} errorView={letter} />
      ) : (
        letter
      )}
    </span>
  )
}
