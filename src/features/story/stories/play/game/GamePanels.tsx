import type { CSSProperties } from 'react'
import type { StoryEnding } from '@/shared/stories'
import { TextButton } from '@/ui/buttons'
import { StoryActionButton } from '../../StoryActionButton'
import { GradeSeal } from './GradeSeal'
import styles from './game.module.css'

/** Shown when a game is over but its ending hasn't been opened yet. */
export const FinaleDuePanel = ({ reason, onEnter }: { reason: string | undefined; onEnter: () => void }) => (
  <section
    className={styles.panel}
    style={{ '--tone': 'var(--warning)' } as CSSProperties}
    data-testid="card-finale-due"
  >
    <p className={styles.due}>{reason ? `${reason}，这一局走到头了` : '这一局走到头了，来看看结局吧'}</p>
    <StoryActionButton label="进入结局" onTap={onEnter} testId="card-enter-finale" />
  </section>
)

interface GameEndedPanelProps {
  ending: StoryEnding
  onShowResult: () => void
  onPlayAgain: () => void
  busy: boolean
}

export const GameEndedPanel = ({ ending, onShowResult, onPlayAgain, busy }: GameEndedPanelProps) => {
  const { kind, rating, title } = ending
  const tones = { '--tone': `color-mix(in srgb, ${kind.color} 50%, transparent)`, '--kind': kind.color }
  return (
    <section className={styles.panel} style={tones as CSSProperties} data-testid="card-game-ended">
      <div className={styles.ended}>
        {rating && <GradeSeal grade={rating} diameter={34} />}
        <div>
          <small>这一局结束了：{kind.label}</small>
          <strong>「{title}」</strong>
        </div>
        <TextButton label="看结算" onTap={onShowResult} testId="card-show-result" />
      </div>
      <StoryActionButton label="再来一局" onTap={onPlayAgain} busy={busy} testId="card-play-again" />
    </section>
  )
}
