/*
 * Draws one large button with the agent, the streak, the flame and a hint, whose texts and icons
 * change when the spark isn't active. It holds no state: a tap calls `onTap`, the caller raises
 * `flares`, and the new number comes back as the key of the flame.
 */
import type { ChatSpark } from '@/shared/microChat/records/spark'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import styles from './SparkHeroCard.module.css'

interface SparkHeroCardProps {
  spark: ChatSpark
  flares: number
  onTap: () => void
}

/**
 * From this level on there is no next one to count down to. `LEVELS` in `LevelTrack` and the check
 * for the highest level in `sparkProgress` depend on the same number, so they must change
 * together.
 */
const HIGHEST = 4

/**
 * The inactive case comes first, because a spark that went out may still carry a level. An active
 * one of level 2 with 18 days to go gets the countdown, one of level 4 doesn't.
 */
function hintOf({ active, level, nextLevelName, daysToNextLevel }: ChatSpark): string {
  if (!active) return '今天聊一句，就从第 1 天重新点亮'
  return level >= HIGHEST ? '最高等级已达成，今天也要保持联系' : `距离 ${nextLevelName} 还差 ${daysToNextLevel} 天`
}

/** Shows the agent, the number of days and the flame, which flares up after a tap. */
export function SparkHeroCard({ spark, flares, onTap }: SparkHeroCardProps) {
  const { active, streakDays } = spark
  // The replacement for an empty name also gives `Initial` a character to show.
  const name = spark.agentName || 'TA'
  // When the `key` of the disc changes, React mounts a new element instead of updating the old
  // one, which restarts a CSS animation on it.
  return (
    <button
      type="button"
      className={styles.card}
      data-out={active ? undefined : ''}
      aria-label={`与${name}的聊天火花，点击重放光效`}
      data-testid="spark-status-hero"
      onClick={onTap}
    >
      <span className={styles.head}>
        <span className={styles.avatar}>
          <CachedImageView
            src={spark.avatarUrl}
            variant="thumb"
            placeholder={<Initial name={name} />}
            errorView={<Initial name={name} />}
          />
        </span>
        <span className={styles.who}>
          <strong>{name}</strong>
          <span>{active ? '连接稳定 · 持续升温' : '连接中断 · 等待重燃'}</span>
        </span>
        <span className={styles.level}>{active ? `LV.${spark.level}` : 'OFF'}</span>
      </span>
      <span className={styles.middle}>
        <span className={styles.streak}>
          <span className={styles.levelName}>{active ? spark.levelName : '火花已熄灭'}</span>
          <span>
            <b>{active ? streakDays : 0}</b> DAYS
          </span>
        </span>
        <span className={styles.emblem} data-testid="spark-animated-emblem">
          <span key={flares} className={styles.disc}>
            <Icon name={active ? 'local_fire_department' : 'bedtime'} size={42} />
          </span>
          <span className={styles.pill}>{active ? `${streakDays} DAYS` : 'STREAK OFF'}</span>
        </span>
      </span>
      <span className={styles.hint}>
        <Icon name={active ? 'chat_bubble_outline' : 'bolt'} size={15} />
        <span>{hintOf(spark)}</span>
      </span>
    </button>
  )
}

/**
 * Takes the first grapheme and not the first code unit, so an emoji at the start of a name isn't
 * cut in half.
 */
const Initial = ({ name }: { name: string }) => <span className={styles.initial}>{graphemes(name)[0]}</span>
