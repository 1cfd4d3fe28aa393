import { Spinner } from '@/ui/Spinner'
import styles from './PendingCommandPill.module.css'

/** Shown in the chat while a command is running. */
export const PendingCommandPill = ({ name }: { name: string }) => (
  <div className={styles.pill} role="status">
    <Spinner size={15} color="rgb(230 201 140 / 85%)" />
    <span className={styles.words}>「{name}」生成中…</span>
  </div>
)
