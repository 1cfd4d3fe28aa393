import { Icon, type IconName } from '@/ui/Icon'
import styles from './FormTag.module.css'

/** A small colored word beside a title or a label. */
export function FormTag({ text, color = 'var(--accent)', icon }: { text: string; color?: string; icon?: IconName }) {
  return (
    <span className={styles.tag} style={{ color }}>
      {icon && <Icon name={icon} size={11} />}
      {text}
    </span>
  )
}
