import { asyncHolder, useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { serviceTime } from '@/core/signing'
import { type MyAgentSummary, ownAgents } from '@/shared/agents'
import { SecondaryButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { LoadingView } from '@/ui/states'
import { formatClockTime, formatMonthDay, isSameDay } from '@/ui/text/times'
import { fetchHeatBoosts } from './api'
import styles from './heatTargets.module.css'
import type { HeatTarget } from './store'

export interface HeatTargets {
  readonly agents: readonly MyAgentSummary[]
  /** The number of agents that can't be heated: private, in review or rejected. */
  readonly leftOut: number
  readonly heatedUntil: ReadonlyMap<string, Date>
}

export async function loadHeatTargets(): Promise<HeatTargets> {
  const [heatedUntil] = await Promise.all([fetchHeatBoosts(), ownAgents.refresh()])
  const { value: all, error } = ownAgents.state.get()
  if (error || !all) throw error ?? new Error('no agents came')
  const agents = all.filter(({ boostable }) => boostable)
  return { agents, leftOut: all.length - agents.length, heatedUntil }
}

export const heatUntilLabel = (end: Date, now = new Date(serviceTime())): string =>
  `${isSameDay(end, now) ? '今天' : formatMonthDay(end)} ${formatClockTime(end)}`

function HeatTargetPicker({ hours, onChoose }: { hours: number; onChoose: (target: HeatTarget) => void }) {
  const targets = usePageHolder(() => asyncHolder(loadHeatTargets))
  const { value, loading } = useLoaded(targets)
  const draw = () => {
    if (loading) return <LoadingView />
    if (!value)
      return (
        <div className={styles.failed}>
          <p>读取你的智能体失败，请稍后再试</p>
          <SecondaryButton label="重试" icon="refresh" expand={false} onTap={() => void targets.refresh()} />
        </div>
      )
    if (value.agents.length === 0)
      return <p className={styles.info}>你还没有已上架的智能体：公开发布并通过审核后才能加热</p>
    return (
      <>
        {value.agents.map((agent) => (
          <AgentCard
            key={agent.agentId}
            agent={agent}
            end={value.heatedUntil.get(agent.agentId)}
            onTap={() => onChoose({ agentId: agent.agentId, agentName: agent.agentName })}
          />
        ))}
        {value.leftOut > 0 && (
          <p className={styles.info}>还有 {value.leftOut} 个智能体没上架（私密、审核中或未通过），不能加热</p>
        )}
      </>
    )
  }
  return (
    <AppBottomSheet
      title="选择要加热的智能体"
      subtitle={`加热 ${hours} 小时：推荐里每 10 个位置会留 1 个给加热中的智能体；正在加热的再买会接着往后加`}
    >
      <div className={styles.list}>{draw()}</div>
    </AppBottomSheet>
  )
}

interface AgentCardProps {
  agent: MyAgentSummary
  end: Date | undefined
  onTap: () => void
}

function AgentCard({ agent, end, onTap }: AgentCardProps) {
  const isHeated = end !== undefined && end.getTime() > serviceTime()
  return (
    <Tappable className={styles.agent} testId={`heat-target-${agent.agentId}`} onTap={onTap}>
      <CachedImageView src={agent.avatarUrl} variant="thumb" width={48} height={48} className={styles.picture} />
      <span className={styles.words}>
        <strong>{agent.agentName}</strong>
        {isHeated ? (
          <small data-heated>
            <Icon name="local_fire_department" size={14} />
            加热中，到 {heatUntilLabel(end)}
          </small>
        ) : (
          <small>未加热</small>
        )}
      </span>
      <Icon name="chevron_right" size={20} color="var(--text-dim)" />
    </Tappable>
  )
}

/** Asks which of the user's agents to heat. Buying the card is up to the store. */
export const openHeatTargetSheet = (hours: number): Promise<HeatTarget | undefined> =>
  showAppSheet<HeatTarget>(({ close }) => <HeatTargetPicker hours={hours} onChoose={close} />)
