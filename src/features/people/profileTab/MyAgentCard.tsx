/*
 * Shows one of the user's own agents as a tile that can be tapped or pressed for long. A tap opens
 * the agent or its review, and a long press offers to pin it to the profile. The review state
 * decides which badge and which details the tile gets.
 */
import { usePage } from '@/core/router'
import { haptic } from '@/platform/phone'
import type { MyAgentSummary } from '@/shared/agents'
import { AgentTile } from '@/shared/agents/AgentTile'
import { useLongPress } from '@/ui/useLongPress'
import { AgentStatusBadge } from './AgentStatusBadge'
import styles from './MyAgentsSection.module.css'
import { isInSafetyCheck, openOwnAgent } from './openOwnAgent'
import { offerProfilePin } from './profilePin'

export function MyAgentCard({ agent }: { agent: MyAgentSummary }) {
  const page = usePage()
  const press = useLongPress(() => void offerProfilePin(page, agent))
  // While a private agent is being checked, the card shows the state of the check instead of "private".
  const hasStatus = agent.review !== 'nomal' && !(agent.review === 'private' && isInSafetyCheck(agent))
  // For example, a rejected agent gets its badge in any case, while a private one whose
  // `contentReviewState` is 2 gets none.
  return (
    <button
      type="button"
      className={styles.card}
      {...press}
      onPointerDown={(event) => {
        haptic('selection')
        // This prop comes after the spread and replaces the handler in `press`, so that handler
        // must be called here, or the long press would miss the start of the touch.
        press.onPointerDown(event)
      }}
      onClick={() => openOwnAgent(agent)}
    >
      <AgentTile
        name={agent.agentName}
        introduction={agent.introduction}
        avatarUrl={agent.avatarUrl}
        connectCount={agent.connectCount}
        pinned={agent.pinned}
        cardType={agent.cardType}
        status={hasStatus && <AgentStatusBadge review={agent.review} />}
        review={{
          agentState: agent.contentReviewState,
          sideState: agent.sideSummaryState,
          isPrivate: agent.review === 'private',
          showAgent: agent.review === 'private' || agent.review === 'nomal',
        }}
      />
    </button>
  )
}
