/*
 * Draws an agent of the square as a card: picture, connection count, name, tags and introduction,
 * with a ribbon and a border for special card types. Tapping the picture opens the agent, and a
 * menu offers to hide it. The card doesn't remove itself; it calls onNotInterested and disappears
 * when the list that holds it changes.
 */
import { type CSSProperties, memo } from 'react'
import { openAgentEntry } from '@/shared/agents'
import { AgentCardBorderPainter } from '@/ui/decorations/badges'
import { showSnack } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { showPopupMenu } from '@/ui/sheets'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { graphemes } from '@/ui/text/graphemes'
import { cardKinds } from './cardKinds'
import styles from './SquareCard.module.css'
import type { SquareAgentCard } from './squareCard'

/** Shown while the picture is loading, or if it is missing. */
const InitialPlaceholder = ({ name = '' }: { name?: string }) => (
  <span className={styles.placeholder}>{graphemes(name.trim())[0]}</span>
)

/** Reserves the space of a card that isn't rendered yet. */
export const SquareCardBox = () => <div className={styles.card} />

interface SquareCardProps {
  card: SquareAgentCard
  /** removes the agent from the list; returns false if that failed */
  onNotInterested: (agentId: string) => Promise<boolean>
}

/**
 * The memo saves renders when the list grows or reloads, but only while card and onNotInterested
 * keep their identity. A callback created anew at each render of the list would draw every card
 * again.
 */
export const SquareCard = memo(function SquareCard({ card, onNotInterested }: SquareCardProps) {
  const { agentId, agentName, cardType, avatarUrl, tagNames } = card
  // Undefined for a card without a type. The colors, the ribbon and the border then all drop out
  // together, and a plain card remains.
  const kind = cardType && cardKinds[cardType]

  // The button is passed in as the anchor of the menu. The click handler reads it from
  // currentTarget at once, because React clears that field after the event.
  const openMenu = async (button: Element) => {
    const choice = await showPopupMenu(button, [
      { label: '不感兴趣', value: 'unlike', icon: 'visibility_off_outlined' },
    ])
    // Any other result, such as a closed menu, does nothing. onNotInterested is called only after
    // the choice, and a message appears only if it returns false; on success the missing card is
    // the answer.
    if (choice === 'unlike' && !(await onNotInterested(agentId))) showSnack('操作失败，请稍后重试')
  }
  // The open button and the menu button are siblings, because HTML allows no button inside
  // another. The open button therefore has the agent's name as its label, as its own content is
  // just a picture. At most two tags are shown: of three, the last is left out.
  return (
    <article
      className={styles.card}
      data-kind={cardType}
      style={kind && ({ '--light': kind.light, '--mid': kind.mid, '--deep': kind.deep } as CSSProperties)}
    >
      <button
        type="button"
        className={styles.open}
        aria-label={agentName}
        onClick={() => openAgentEntry(agentId, cardType)}
      >
        <CachedImageView
          src={avatarUrl}
          variant="medium"
          placeholder={<InitialPlaceholder />}
          errorView={<InitialPlaceholder name={agentName} />}
        />
      </button>
      <div className={styles.shade} />
      <p className={styles.count}>
        <Icon name="link" size={12} />
        {formatCompactCount(card.connectCount)}
      </p>
      <div className={styles.words}>
        {kind && (
          <p className={styles.ribbon} data-testid={`agent-card-ribbon-${cardType}`}>
            <Icon name={kind.icon} size={12} />
            <span>{kind.ribbon}</span>
          </p>
        )}
        <h3 className={styles.name}>{agentName}</h3>
        {tagNames.length > 0 && (
          <p className={styles.tags}>
            {tagNames.slice(0, 2).map((tag) => (
              <span key={tag}>#{tag}</span>
            ))}
          </p>
        )}
        <p className={styles.introduction}>{card.introduction}</p>
      </div>
      {kind && <AgentCardBorderPainter {...kind} />}
      <button
        type="button"
        className={styles.more}
        aria-label="更多"
        title="更多"
        aria-haspopup="menu"
        data-testid={`agent-more-${agentId}`}
        onClick={(event) => void openMenu(event.currentTarget)}
      >
        <Icon name="more_horiz" size={18} />
      </button>
    </article>
  )
})
