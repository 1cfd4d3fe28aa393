/*
 * Draws the levels of a spark as an ordered list in which those up to the current one count as
 * reached. The number of reached levels is worked out once and then decides both the length given
 * to the style sheet and the colors of each stop.
 */
import type { CSSProperties } from 'react'
import type { ChatSpark } from '@/shared/microChat/records/spark'
import { sparkColors } from '@/shared/microChat/sparkColors'
import { Icon } from '@/ui/Icon'
import page from './ChatSparkPage.module.css'
import styles from './LevelTrack.module.css'

/**
 * `level` must count up from 1 without gaps, because `reached` is capped by the length of this
 * list and then compared with it.
 */
const LEVELS = [
  { level: 1, days: 3, name: '初级火花' },
  { level: 2, days: 7, name: '心动火花' },
  { level: 3, days: 30, name: '炽热火花' },
  { level: 4, days: 60, name: '恒久火花' },
] as const

/** All levels. Each has its own colors when it is reached. */
export function LevelTrack({ spark: { active, level } }: { spark: ChatSpark }) {
  // Keeps the number from 0 to 4: an active spark of level 6 gives 4, and an inactive one gives 0
  // whatever its level.
  const reached = active ? Math.min(LEVELS.length, Math.max(0, level)) : 0
  // `--steps` counts the gaps between reached stops, so level 3 gives 2, while 0 and 1 both give
  // 0.
  return (
    <ol
      className={`${page.card} ${styles.track}`}
      style={{ '--steps': Math.max(0, reached - 1) } as CSSProperties}
      data-testid="spark-level-track"
    >
      {LEVELS.map((stop) => {
        const isReached = stop.level <= reached
        const [main, second] = sparkColors({ active: isReached, level: stop.level })
        return (
          <li
            key={stop.level}
            className={styles.stop}
            data-reached={isReached ? '' : undefined}
            aria-current={active && level === stop.level ? 'step' : undefined}
            style={{ '--flame': main, '--flame-end': second } as CSSProperties}
          >
            <span className={styles.medallion}>
              <span>
                <Icon name="local_fire_department" size={19} />
              </span>
            </span>
            <strong>{stop.name}</strong>
            <small>{stop.days}天</small>
          </li>
        )
      })}
    </ol>
  )
}
