/*
 * Draws one of the user's own agents as a card that is a single button. A tap goes to
 * `openOwnAgent`, which leads a rejected agent to its review and others to their page, and a long
 * press offers to pin the agent. Both actions get the current page, so that they can tell whether
 * it is still open.
 */
import { usePage } from '@/core/router'
import { haptic } from '@/platform/phone'
import type { MyAgentSummary } from '@/shared/agents'
import { AgentCardBadge } from '@/shared/agents/AgentCardBadge'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { useLongPress } from '@/ui/useLongPress'
import { AgentStatusBadge } from './AgentStatusBadge'
import styles from './MyAgentCard.module.css'
import { isInSafetyCheck, openOwnAgent } from './openOwnAgent'
import { offerProfilePin } from './profilePin'

export function MyAgentCard({ agent }: { agent: MyAgentSummary }) {
  const page = usePage()
  const press = useLongPress(() => void offerProfilePin(page, agent))
  // A private agent in the check shows how that goes in place of being private.
  const hasStatus = agent.review !== 'nomal' && !(agent.review === 'private' && isInSafetyCheck(agent))
  // `hasStatus` is false for `nomal`, and for `private` while `contentReviewState` is 0, 2 or 3. A
  // `rejected` agent has the badge whatever that state is.
  return (
    <button
      type="button"
      className={styles.card}
      {...press}
      onPointerDown={(event) => {
        // This handler comes after the spread and replaces the one in `press`, so it has to pass
        // the event on or the long press would miss its start.
        haptic('selection')
        press.onPointerDown(event)
      }}
      onClick={() => void openOwnAgent(page, agent)}
    >
      <CachedImageView
        src={agent.avatarUrl}
        variant="thumb"
        className={styles.cover}
        errorView={<Icon name="broken_image" size={28} />}
      />
      <span className={styles.top}>
        <span className={styles.count}>
          <Icon name="chat_bubble" size={10} />
          {formatCompactCount(agent.connectCount)}
        </span>
        {hasStatus && <AgentStatusBadge review={agent.review} />}
      </span>
      <span className={styles.bottom}>
        {agent.pinned && (
          <span className={styles.pinned}>
            <Icon name="push_pin" size={10} />
            置顶
          </span>
        )}
        <span className={styles.title}>
          <span className={styles.name}>{agent.modelName}</span>
          <AgentCardBadge cardType={agent.cardType} textSize={9} />
        </span>
        <span className={styles.introduction}>{agent.introduction}</span>
      </span>
    </button>
  )
}
