import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './StoryCover.module.css'

const Blank = ({ icon }: { icon?: IconName }) => (
  <span className={styles.blank}>{icon && <Icon name={icon} size={30} />}</span>
)

/** The cover of a story, or a dark box without one. It fills its parent. */
export function StoryCover({ src }: { src: string }) {
  const icon = src.trim() ? 'broken_image_outlined' : 'auto_stories_outlined'
  return <CachedImageView src={src} variant="medium" placeholder={<Blank />} errorView={<Blank icon={icon} />} />
}
