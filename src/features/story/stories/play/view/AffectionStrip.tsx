import { AffectionRingPainter } from '@/ui/decorations/badges'
import { showToast } from '@/ui/feedback'
import type { AffectionChange, StoryAffection } from '../../records/storyState'
import styles from './AffectionStrip.module.css'
import { StoryAvatar } from './StoryAvatar'

interface AffectionStripProps {
  affection: readonly StoryAffection[]
  changes: readonly AffectionChange[]
  /** Changes with each turn, so that the changes are animated again. */
  turnKey: string
}

interface AffectionChipProps {
  entry: StoryAffection
  change: AffectionChange | undefined
  turnKey: string
}

function AffectionChip({ entry, change, turnKey }: AffectionChipProps) {
  const { agentId, agentName, avatarUrl, value, stage } = entry
  const hint = change?.reason ? `${agentName}：${change.reason}` : `${agentName} · ${stage}`
  return (
    <li>
      <button
        type="button"
        className={styles.chip}
        title={hint}
        onClick={() => showToast(hint)}
        data-testid={`affection-${agentId}`}
      >
        <span className={styles.ring}>
          <AffectionRingPainter progress={value / 100} size={36} />
          <StoryAvatar picture={avatarUrl} name={agentName} size={30} round />
        </span>
        <span className={styles.words}>
          <strong>{agentName}</strong>
          <em>
            ♥ {value} · {stage}
          </em>
        </span>
        {change && (
          <i key={turnKey} className={styles.change} data-fall={change.delta < 0 ? '' : undefined}>
            {change.delta > 0 ? `+${change.delta}` : change.delta}
          </i>
        )}
      </button>
    </li>
  )
}

/** How much the characters like the user, and how the last turn has changed that. */
export function AffectionStrip({ affection, changes, turnKey }: AffectionStripProps) {
  if (affection.length === 0) return null
  return (
    <ul className={styles.strip} aria-label="好感">
      {affection.map((entry) => (
        <AffectionChip
          key={entry.agentId}
          entry={entry}
          change={changes.findLast(({ agentId }) => agentId === entry.agentId)}
          turnKey={turnKey}
        />
      ))}
    </ul>
  )
}
