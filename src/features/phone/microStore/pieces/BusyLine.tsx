import { useHolder, type Watchable } from '@/core/holders'
import styles from './BusyLine.module.css'

/** While something is bought or on its way into the cart, at the head of what it was chosen from. */
export const BusyLine = ({ busy }: { busy: Watchable<boolean> }) =>
  useHolder(busy) ? <div className={styles.line} role="progressbar" aria-label="正在处理" /> : null
