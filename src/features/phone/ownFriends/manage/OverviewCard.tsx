/*
 * Shows how many agents the user has in total, how many are public and how many are private,
 * counted anew on each render. Agents that are under review or rejected are in the total only: 2
 * 公开, 1 私密 and 2 审核中 show as 5, 2 and 1.
 */
import type { CSSProperties } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import type { ManagedAgent, Visibility } from './managedAgent'
import styles from './OverviewCard.module.css'

interface StatProps {
  icon: IconName
  color: string
  count: number
  label: string
}

const Stat = ({ icon, color, count, label }: StatProps) => (
  <div className={styles.stat} style={{ '--tone': color } as CSSProperties}>
    <Icon name={icon} size={18} />
    <b>{count}</b>
    <span>{label}</span>
  </div>
)

/** Counts all agents, not only those that match the search. */
export function OverviewCard({ agents }: { agents: readonly ManagedAgent[] }) {
  // Goes by visibility and not by isPrivate, so an agent that is 私密 because its public flag is off
  // counts, too.
  const count = (wanted: Visibility) => agents.filter(({ visibility }) => visibility === wanted).length
  return (
    <section className={styles.card} data-testid="agents-overview">
      <header className={styles.head}>
        <IconTile icon="insights" color="var(--blue)" />
        <div>
          <h2>智能体概览</h2>
          <p>快速查看当前发布状态</p>
        </div>
      </header>
      <div className={styles.stats}>
        <Stat icon="smart_toy" color="var(--blue)" count={agents.length} label="全部" />
        <Stat icon="public" color="var(--green)" count={count('公开')} label="公开" />
        <Stat icon="lock" color="#7a657d" count={count('私密')} label="私密" />
      </div>
    </section>
  )
}
