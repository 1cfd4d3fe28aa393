import { ChatSparkFlamePainter } from '@/ui/decorations/badges'
import type { ChatSpark } from './records/spark'
import styles from './SparkBadge.module.css'
import { sparkColors } from './sparkColors'

interface SparkBadgeProps {
  spark: ChatSpark | undefined
  onTap: () => void
}

/**
 * The number of consecutive days on which the user has talked with the agent. Hidden if there has never been a spark.
 */
export function SparkBadge({ spark, onTap }: SparkBadgeProps) {
  if (!spark?.visible) return null
  const { active, levelName, streakDays } = spark
  const colors = sparkColors(spark)
  return (
    <button
      type="button"
      className={styles.badge}
      style={{ color: colors[1] }}
      title="查看聊天火花"
      aria-label={active ? `连续聊天${streakDays}天，${levelName}` : '聊天火花已熄灭'}
      onClick={onTap}
    >
      <ChatSparkFlamePainter colors={colors} />
      {active ? streakDays : 0}
    </button>
  )
}
