import { useHolder, type Watchable } from '@/core/holders'
import { ProgressLine } from '@/ui/ProgressLine'
import styles from './BusyLine.module.css'

/** Shown at the top of a page during a payment or a change of the cart. */
export const BusyLine = ({ busy }: { busy: Watchable<boolean> }) =>
  useHolder(busy) ? (
    <div className={styles.line}>
      <ProgressLine label="正在处理" />
    </div>
  ) : null
