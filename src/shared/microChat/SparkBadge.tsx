import { ChatSparkFlamePainter } from '@/ui/decorations/badges'
import type { ChatSpark } from './records/spark'
import styles from './SparkBadge.module.css'

/** From the tip of the flame down, by level; the number has the second color. */
const FLAMES: readonly (readonly [string, string])[] = [
  ['#ffb13b', '#ff625f'],
  ['#ff5b8f', '#d946ef'],
  ['#22d3ee', '#4f7cff'],
  ['#f8fcff', '#72c8ff'],
]
const ASHES = ['#9aa3ae', '#68717d'] as const

interface SparkBadgeProps {
  spark: ChatSpark | undefined
  onTap: () => void
}

/** On how many days in a row somebody has talked with the agent. Nothing where no spark has ever burnt. */
export function SparkBadge({ spark, onTap }: SparkBadgeProps) {
  if (!spark?.visible) return null
  const { active, level, levelName, streakDays } = spark
  const colors = active ? (FLAMES[level - 1] ?? FLAMES[0] ?? ASHES) : ASHES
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
