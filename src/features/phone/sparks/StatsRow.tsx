/*
 * Shows three figures side by side: the days of friendship, the current streak and the level.
 */
import type { ChatSpark } from '@/shared/microChat/records/spark'
import { Icon, type IconName } from '@/ui/Icon'
import page from './ChatSparkPage.module.css'
import styles from './StatsRow.module.css'

const Stat = ({ icon, value, label }: { icon: IconName; value: string; label: string }) => (
  <span className={styles.stat}>
    <Icon name={icon} size={17} color="var(--phone-accent)" />
    <strong>{value}</strong>
    <span>{label}</span>
  </span>
)

/**
 * An inactive spark shows 0 days and no level, even if its record still has both. The days of
 * friendship don't depend on it.
 */
export const StatsRow = ({ spark: { active, friendDays, streakDays, level } }: { spark: ChatSpark }) => (
  <div className={`${page.card} ${styles.row}`}>
    <Stat icon="handshake" value={`${friendDays}天`} label="成为好友" />
    <Stat icon="calendar_month" value={`${active ? streakDays : 0}天`} label="当前连续" />
    <Stat icon="local_fire_department" value={active ? `${level}级` : '熄灭'} label="当前火花" />
  </div>
)
