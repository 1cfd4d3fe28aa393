import { normalizeCardType } from '@/shared/records/kinds'
import styles from './AgentCardBadge.module.css'

const badges = {
  GAME: { label: '玩法', color: 'var(--gold)' },
  LIVE: { label: '直播', color: 'var(--rose)' },
  GROUP: { label: '多人', color: 'rgb(79 209 197)' },
} as const

/** Shown after an agent's name in lists if the agent is a group, a game or a live room. */
export function AgentCardBadge({ cardType, textSize = 10 }: { cardType: unknown; textSize?: number }) {
  const kind = normalizeCardType(cardType)
  if (!kind) return null
  const { label, color } = badges[kind]
  return (
    <span className={styles.badge} style={{ color, fontSize: textSize }} data-testid={`agent-card-badge-${kind}`}>
      {label}
    </span>
  )
}
