/*
 * Lists the agents that the user has created, divided into a public and a private tab. The section
 * loads the agents and decides between list, error and spinner; a list that is already there stays
 * visible when a refresh fails, with a line to retry above it. The selected tab lives in a holder
 * outside the components, which the list and both chips read, so a tap on a chip updates them all
 * without passing props.
 */
import { apiErrorTextOr } from '@/core/api'
import { stateHolder, useFreshlyLoaded, useHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { router } from '@/core/router'
import { type MyAgentSummary, ownAgents } from '@/shared/agents'
import { SecondaryButton, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { useSteps } from '@/ui/useSteps'
import { MyAgentCard } from './MyAgentCard'
import styles from './MyAgentsSection.module.css'

/** The selected tab. It stays selected when the user leaves the profile and returns. */
const myAgentsTab = perUser(() => stateHolder<'public' | 'private'>('public'))

export function MyAgentsSection() {
  // a review may have ended since the last visit
  const { value: agents, error } = useFreshlyLoaded(ownAgents)
  // Shared by the button in the header and the one shown when there are no agents at all.
  const create = () => void router.push('/createAgent')
  return (
    <section className={styles.section}>
      <header className={styles.header}>
        <div className={styles.heading}>
          <h2>我的智能体</h2>
          <p>你创建的智能体 · 长按可以置顶到主页</p>
        </div>
        <button type="button" className={styles.create} onClick={create}>
          <Icon name="add" size={18} />
          创建智能体
        </button>
      </header>
      {agents ? (
        <>
          {Boolean(error) && (
            <TextButton label="刷新失败，点击重试" color="var(--error)" onTap={() => void ownAgents.refresh()} />
          )}
          <AgentsInTwoParts agents={agents} onCreate={create} />
        </>
      ) : error ? (
        <LoadErrorView
          compact
          message={apiErrorTextOr(error, '请稍后重试')}
          retryLabel="重试"
          onRetry={() => void ownAgents.refresh()}
        />
      ) : (
        <div className={styles.loading}>
          <Spinner />
        </div>
      )}
    </section>
  )
}

/**
 * Shown when the selected tab is empty although the other one has agents. The line break in the
 * private text only shows if the style preserves white space.
 */
const EMPTY_TEXTS = {
  public: '还没有公开的智能体',
  private: '隐私区域是空的\n审核中、没通过、设为隐私的智能体会放在这里，只有你看得到',
}

/** Each step renders two more cards, and the last one all others, so that the page appears quickly. */
const [STEPS, CARDS_IN_STEP] = [3, 2]

/**
 * Renders the two tabs, or a single invitation to create an agent if there are none in either.
 */
function AgentsInTwoParts({ agents, onCreate }: { agents: readonly MyAgentSummary[]; onCreate: () => void }) {
  const tab = useHolder(myAgentsTab)
  // Step 1 shows 2 cards and step 2 shows 4. From step 3 on, the end of the slice is `undefined`,
  // which means all cards.
  const step = useSteps(STEPS)
  // Must stay below the hooks, which React needs to be called in the same order in each render.
  if (agents.length === 0)
    return (
      <EmptyStateView compact icon="smart_toy" title="暂无智能体">
        <SecondaryButton label="创建智能体" icon="add" height={40} expand={false} onTap={onCreate} />
      </EmptyStateView>
    )
  // The split depends on `listedPublicly` alone and not on the review state, so each agent is in
  // exactly one tab and the two counts add up to the total.
  const publicAgents = agents.filter(({ listedPublicly }) => listedPublicly)
  const privateAgents = agents.filter(({ listedPublicly }) => !listedPublicly)
  const shown = tab === 'public' ? publicAgents : privateAgents
  return (
    <>
      <div className={styles.tabs}>
        <SegmentChip tab="public" label={`公开 ${publicAgents.length}`} />
        <SegmentChip tab="private" label={`隐私区域 ${privateAgents.length}`} />
      </div>
      {shown.length === 0 ? (
        <p className={styles.empty}>{EMPTY_TEXTS[tab]}</p>
      ) : (
        <div className={styles.grid}>
          {shown.slice(0, step < STEPS ? step * CARDS_IN_STEP : undefined).map((agent) => (
            <MyAgentCard key={agent.agentId} agent={agent} />
          ))}
        </div>
      )}
    </>
  )
}

/**
 * Reads the selected tab itself, so the parent only says which tab the chip stands for. Tapping
 * the selected chip again sets the same value.
 */
function SegmentChip({ tab, label }: { tab: 'public' | 'private'; label: string }) {
  const chosen = useHolder(myAgentsTab)
  return (
    <button
      type="button"
      className={styles.chip}
      aria-pressed={tab === chosen}
      data-testid={`my-agents-${tab}`}
      onClick={() => myAgentsTab.set(tab)}
    >
      {tab === 'private' && <Icon name="lock" size={13} />}
      {label}
    </button>
  )
}
