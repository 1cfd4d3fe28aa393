import { useHolder, type Watchable } from '@/core/holders'
import { ProgressLine } from '@/ui/ProgressLine'
import styles from './BusyLine.module.css'

/** While something is bought or on its way into the cart, at the head of what it was chosen from. */
export const BusyLine = ({ busy }: { busy: Watchable<boolean> }) =>
  useHolder(busy) ? (
    <div className={styles.line}>
      <ProgressLine label="正在处理" />
    </div>
  ) : null
