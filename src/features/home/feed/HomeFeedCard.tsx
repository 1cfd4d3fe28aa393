/*
 * Draws one card of the home feed in two memoised parts. The outer part knows where the card
 * stands and decides whether it has any content and whether the screen guard is on. The inner part
 * draws the video, the buttons and the words, and handles the chat and the menu.
 */
import { type CSSProperties, memo, useState } from 'react'
import { type AgentCard, chatWithAgent } from '@/shared/agents'
import { SecureScreenGuard } from '@/shared/screenProtection/SecureScreenGuard'
import { Icon } from '@/ui/Icon'
import { LoopingBackgroundVideo } from '@/ui/media/LoopingBackgroundVideo'
import { showPopupMenu } from '@/ui/sheets'
import { ActionRail } from './ActionRail'
import { CardInfoBlock } from './CardInfoBlock'
import styles from './HomeFeedCard.module.css'

interface HomeFeedCardProps {
  card: AgentCard
  /** False for a card far from the screen, which is only an empty box. */
  isNear: boolean
  isCurrent: boolean
  /** The user has reached this card or a later one. */
  isReached: boolean
  onLike: (agentId: string) => void
  onUnwanted: (agentId: string) => void
}

/**
 * memo only helps while the parent passes the same card objects and callbacks; for this reason the
 * callbacks take the agent's id instead of being made for each card.
 */
export const HomeFeedCard = memo(function HomeFeedCard(props: HomeFeedCardProps) {
  // `layers` is all that remains, so a new prop that depends on the position must be taken out
  // here too, or it reaches CardLayers.
  const { isNear, isCurrent, isReached, ...layers } = props
  const { agentId, agentName, backgroundColor } = props.card
  const [hasEntered, setEntered] = useState(isReached)
  // Once set, hasEntered stays true, even if the user swipes back and isReached turns false.
  // Without the second condition, setting the state while rendering would never end.
  if (isReached && !hasEntered) setEntered(true)
  return (
    <article
      className={styles.card}
      style={{ '--card': backgroundColor } as CSSProperties}
      data-entered={hasEntered || undefined}
      aria-label={agentName}
    >
      {isNear && (
        <SecureScreenGuard agentId={agentId} enabled={isCurrent}>
          <CardLayers {...layers} />
        </SecureScreenGuard>
      )}
    </article>
  )
})

type CardLayersProps = Omit<HomeFeedCardProps, 'isNear' | 'isCurrent' | 'isReached'>

/** Gets no props that depend on the card's position, so that it isn't rendered again in the middle of a swipe. */
const CardLayers = memo(function CardLayers({ card, onLike, onUnwanted }: CardLayersProps) {
  const { agentId, avatarUrl = '', backgroundVideoUrl } = card
  const [isEntering, setEntering] = useState(false)

  const openChat = () => {
    setEntering(true)
    // The button returns to normal after 150 ms, whether or not the chat has opened by then.
    setTimeout(() => setEntering(false), 150)
    void chatWithAgent(card)
  }
  const openMenu = async (button: Element) => {
    // The menu has a single entry, so any choice means 'unlike'. With a second entry, the value
    // would have to be compared.
    const choice = await showPopupMenu(button, [{ label: '不感兴趣', value: 'unlike', icon: 'visibility_off' }])
    if (choice) onUnwanted(agentId)
  }
  return (
    <>
      <LoopingBackgroundVideo
        className={styles.media}
        coverUrl={avatarUrl}
        videoUrl={backgroundVideoUrl}
        testId={`home-hero-${agentId}`}
      />
      <div className={styles.shade} />
      <div className={styles.rail}>
        <ActionRail card={card} onLike={() => onLike(agentId)} />
      </div>
      <button
        type="button"
        className={styles.more}
        aria-label="更多"
        title="更多"
        data-testid={`feed-more-${agentId}`}
        onClick={(event) => void openMenu(event.currentTarget)}
      >
        <Icon name="more_horiz" size={22} />
      </button>
      <div className={styles.info}>
        <CardInfoBlock card={card} isEntering={isEntering} onEnter={openChat} />
      </div>
    </>
  )
})
