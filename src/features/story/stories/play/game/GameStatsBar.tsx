import type { GameStat, GameStatChange, StoryGameState } from '@/shared/stories'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import styles from './game.module.css'

/** A value this near to its minimum is marked, if the game is lost there. */
const DANGER = 0.2

const fillOf = ({ value, min, max }: GameStat): number =>
  max - min < 1 ? 0 : Math.min(Math.max((value - min) / (max - min), 0), 1)

const isInDanger = (stat: GameStat) => stat.failAtMin && fillOf(stat) <= DANGER

function describeStat({ name, description, min, max, failAtMin }: GameStat, reason: string | undefined): string {
  const lines = [
    name,
    description,
    `范围 ${min}～${max}`,
    failAtMin && `降到 ${min} 就失败`,
    reason && `这一回合：${reason}`,
  ]
  return lines.filter(Boolean).join('\n')
}

interface StatChipProps {
  stat: GameStat
  change: GameStatChange | undefined
  turnKey: string
}

function StatChip({ stat, change, turnKey }: StatChipProps) {
  const delta = change?.delta ?? 0
  const meaning = describeStat(stat, change?.reason)
  return (
    <li>
      <button
        type="button"
        className={styles.stat}
        data-danger={isInDanger(stat) ? '' : undefined}
        title={meaning}
        onClick={() => showToast(meaning, { long: true })}
        data-testid={`card-stat-${stat.key}-${turnKey}`}
      >
        <span className={styles.line}>
          <span>{stat.name}</span>
          <b>{stat.value}</b>
        </span>
        <span className={styles.track}>
          <i style={{ transform: `scaleX(${fillOf(stat)})` }} />
        </span>
        {delta !== 0 && (
          <i className={styles.change} data-fall={delta < 0 ? '' : undefined}>
            {delta > 0 ? `+${delta}` : delta}
          </i>
        )}
      </button>
    </li>
  )
}

/** The player's values, their changes in the last round, and random events. */
export function GameStatsBar({ game, turnKey }: { game: StoryGameState; turnKey: string }) {
  const { stats, statChanges, event } = game
  return (
    <section className={styles.bar} data-testid="card-game-stats">
      <ul className={styles.stats}>
        {stats.map((stat) => (
          <StatChip
            key={`${stat.key}-${turnKey}`}
            stat={stat}
            turnKey={turnKey}
            change={statChanges.findLast(({ key }) => key === stat.key)}
          />
        ))}
      </ul>
      {event && (
        <div className={styles.event}>
          <Icon name="bolt" size={17} />
          <p>
            <b>突发事件：{event.title}</b>
            {event.text && `　${event.text}`}
          </p>
        </div>
      )}
    </section>
  )
}
