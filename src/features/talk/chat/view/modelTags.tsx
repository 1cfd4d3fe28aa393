import type { ServiceStatus } from '@/shared/models'
import { Icon } from '@/ui/Icon'
import styles from './modelTags.module.css'

const GOOD = 'var(--mint)'
const WARNING = '#ffb830'
const BAD = '#ff6b6b'
const UNKNOWN = 'var(--text-dim)'

/** How congested a model is now. */
export function ModelStatusTag({ status }: { status: ServiceStatus }) {
  const [color, word] =
    status === 'BUSY' ? [WARNING, '拥堵'] : status === 'UNAVAILABLE' ? [BAD, '不可用'] : [GOOD, '流畅']
  return (
    <span className={styles.status} style={{ color: color }}>
      {word}
    </span>
  )
}

/** How often a model has answered lately. */
export function ResponseRateTag({ rate }: { rate: number | undefined }) {
  const color = rate === undefined ? UNKNOWN : rate >= 95 ? GOOD : rate >= 80 ? WARNING : BAD
  return (
    <span className={styles.rate} style={{ color: color }}>
      {rate === undefined ? '应答率统计中' : `应答率 ${rate}%`}
    </span>
  )
}

export const ExclusiveBadge = () => (
  <span className={styles.exclusive}>
    <Icon name="workspace_premium" size={11} />
    专属
  </span>
)
