/*
 * Lays out the words of a feed card and its enter button, leaving out an empty introduction or tag
 * list. It has no state: the parent sets isEntering and handles the tap.
 */
import type { AgentCard } from '@/shared/agents'
import { Icon } from '@/ui/Icon'
import styles from './CardInfoBlock.module.css'

/**
 * Applied after repeated tags are removed: a, a, b, c, d, e gives a, b, c, d.
 */
const MOST_TAGS = 4

interface CardInfoBlockProps {
  card: AgentCard
  /**
   * Becomes data-entering. React would write a false value as "false", and the attribute would
   * still exist, so false is turned into undefined.
   */
  isEntering: boolean
  onEnter: () => void
}

/** The lower part of an agent's card: who the agent is, and the button that opens the chat. */
export function CardInfoBlock({ card, isEntering, onEnter }: CardInfoBlockProps) {
  const { agentName, introduction, tagNames, cardType } = card
  const isLive = cardType === 'LIVE'
  return (
    <div className={styles.block}>
      <div className={styles.words}>
        <div className={styles.heading}>
          <h2 className={styles.name}>{agentName}</h2>
          <span className={styles.mark}>AI</span>
        </div>
        {introduction && <p className={styles.introduction}>{introduction}</p>}
        {tagNames.length > 0 && (
          <ul className={styles.tags}>
            {[...new Set(tagNames)].slice(0, MOST_TAGS).map((name) => (
              <li key={name}># {name}</li>
            ))}
          </ul>
        )}
      </div>
      <button type="button" className={styles.enter} data-entering={isEntering || undefined} onClick={onEnter}>
        <Icon name={isLive ? 'live_tv' : 'chat_bubble'} size={19} />
        <span data-testid="home-feed-enter">{isLive ? '进入直播间' : '开始聊天'}</span>
      </button>
    </div>
  )
}
