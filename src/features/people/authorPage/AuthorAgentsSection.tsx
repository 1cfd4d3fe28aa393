/*
 * Shows an author's agents as a grid of cards that open the agent's page. The caller owns the
 * paged list and passes it in, while `PagedList` is given the views for an empty list and a failed
 * load. Each card turns the agent's numeric status into a tag and passes its review states on to
 * the shared tile.
 */
import { apiErrorTextOr } from '@/core/api'
import type { PagedHolder } from '@/core/pagedHolder'
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { AgentTile } from '@/shared/agents/AgentTile'
import { PagedList } from '@/ui/PagedList'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import styles from './AuthorAgentsSection.module.css'
import type { AuthorAgent } from './authorAgents'

/**
 * A status that isn't listed gives undefined, and the card then has no tag. The type says so,
 * which makes callers check before they read the text or color.
 */
const STATUS_TAGS: Record<number, { text: string; color: string } | undefined> = {
  0: { text: '审核中', color: '#ffc857' },
  2: { text: '审核未通过', color: '#ff8295' },
  5: { text: '私密', color: '#b7b7c9' },
}

/** More agents are loaded on scrolling, so this must be the last section of the page. */
export function AuthorAgentsSection({ agents }: { agents: PagedHolder<AuthorAgent> }) {
  return (
    <section>
      <h2 className={styles.heading}>作者智能体</h2>
      <PagedList
        list={agents}
        empty={<EmptyStateView compact icon="smart_toy" title="作者暂未公开智能体" />}
        failed={(error, retry) => (
          <LoadErrorView
            compact
            title="智能体加载失败"
            message={apiErrorTextOr(error, '请稍后重试')}
            retryLabel="重试"
            onRetry={retry}
          />
        )}
        end=""
      >
        {(items) => (
          <div className={styles.grid}>
            {items.map((agent) => (
              <AuthorAgentCard key={agent.agentId} agent={agent} />
            ))}
          </div>
        )}
      </PagedList>
    </section>
  )
}

/**
 * The phone responds when the card is touched, but the page opens only on a completed click, so a
 * touch that turns into scrolling doesn't navigate.
 */
function AuthorAgentCard({ agent }: { agent: AuthorAgent }) {
  const tag = STATUS_TAGS[agent.status]
  // Passed on twice below: it tells the tile that the agent is private, and it is also the
  // condition for `showAgent`.
  const isPrivate = agent.status === 5
  return (
    <button
      type="button"
      className={styles.card}
      onPointerDown={() => haptic('selection')}
      onClick={() => void router.push('/modelInfo', agent.agentId)}
    >
      <AgentTile
        name={agent.name || '未命名智能体'}
        introduction={agent.introduction}
        avatarUrl={agent.avatarUrl}
        connectCount={agent.connectCount}
        pinned={agent.pinned}
        status={
          tag && (
            <span className={styles.tag} style={{ color: tag.color }}>
              {tag.text}
            </span>
          )
        }
        review={{
          agentState: agent.contentReviewState,
          sideState: agent.sideSummaryState,
          isPrivate,
          showAgent: isPrivate,
        }}
      />
    </button>
  )
}
