import { type CSSProperties, useEffect, useState } from 'react'
import { Icon } from '@/ui/Icon'
import type { AffinityInfo } from '../records/affinity'
import styles from './AffinityBar.module.css'

const ratioOf = ({ levelProgress, levelSpan }: AffinityInfo) => Math.min(Math.max(levelProgress / levelSpan || 0, 0), 1)

/** The affinity comes with every reply, but only changes are celebrated. */
const isSame = (one: AffinityInfo, other: AffinityInfo) =>
  (Object.keys(one) as (keyof AffinityInfo)[]).every((key) => one[key] === other[key])

interface Celebration {
  readonly gain: number
  readonly isLevelUp: boolean
  /** Where the bar starts to grow. After a new level it starts at 0. */
  readonly from: number
  readonly round: number
}

const QUIET: Celebration = { gain: 0, isLevelUp: false, from: 0, round: 0 }

function compare(before: AffinityInfo, now: AffinityInfo, round: number): Celebration {
  const gain = Math.max(now.affinity - before.affinity, 0)
  const isLevelUp = gain > 0 && now.level > before.level
  return { gain, isLevelUp, from: isLevelUp ? 0 : ratioOf(before), round }
}

interface AffinityBarProps {
  affinity: AffinityInfo
  onTap: () => void
}

/** Shows how close the user and the agent are, and celebrates each gain. */
export function AffinityBar({ affinity, onTap }: AffinityBarProps) {
  const [shown, setShown] = useState({ affinity, celebration: { ...QUIET, from: ratioOf(affinity) } })
  if (!isSame(shown.affinity, affinity))
    setShown({ affinity, celebration: compare(shown.affinity, affinity, shown.celebration.round + 1) })
  const { gain, isLevelUp, from, round } = shown.celebration
  /** Otherwise the animations would run again whenever a page on top of the chat is closed. */
  const endCelebration = () => setShown((now) => ({ ...now, celebration: { ...now.celebration, gain: 0 } }))
  const { level, levelProgress, levelSpan, dailyCapReached } = affinity
  return (
    <button
      type="button"
      className={styles.bar}
      style={{ '--heart': isLevelUp ? '#e8c56b' : '#ff7ea6' } as CSSProperties}
      aria-label={`好感度 Lv.${level}，${levelProgress}/${levelSpan}`}
      data-testid="chat-affinity"
      onClick={onTap}
    >
      <Icon key={`heart${round}`} name="favorite" size={12} className={gain > 0 ? styles.pulse : undefined} />
      <span className={styles.level} data-up={isLevelUp ? '' : undefined}>
        Lv.{level}
      </span>
      <span className={styles.track}>
        <Fill key={`fill${round}`} from={from} to={ratioOf(affinity)} sweeps={gain > 0} />
      </span>
      <span className={styles.points}>
        {levelProgress}/{levelSpan}
      </span>
      {dailyCapReached && <span className={styles.points}>今日已满</span>}
      {gain > 0 && (
        <span
          key={`gain${round}`}
          className={styles.gain}
          data-up={isLevelUp ? '' : undefined}
          onAnimationEnd={endCelebration}
        >
          {isLevelUp ? `Lv.${level}!` : `+${gain}`}
        </span>
      )}
    </button>
  )
}

/** Grows from its old length to the new one when it appears. */
function Fill({ from, to, sweeps }: { from: number; to: number; sweeps: boolean }) {
  const [length, setLength] = useState(from)
  useEffect(() => {
    const frame = requestAnimationFrame(() => setLength(to))
    return () => cancelAnimationFrame(frame)
  }, [to])
  return (
    <i className={styles.fill} style={{ transform: `translateX(${(length - 1) * 100}%)` }}>
      {sweeps && <b className={styles.sweep} style={{ left: `${(1 - to) * 100}%`, width: `${to * 35}%` }} />}
    </i>
  )
}
