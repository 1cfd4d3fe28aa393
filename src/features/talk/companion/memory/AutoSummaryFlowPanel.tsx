import { type CSSProperties, useEffect, useState } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import { prefersReducedMotion } from '@/ui/motion'
import styles from './AutoSummaryFlowPanel.module.css'

interface AutoSummaryFlowPanelProps {
  enabled: boolean
  hasMemory: boolean
  /** New messages since the last summary. */
  counted: number
  /** The number of new messages after which the next summary is made. */
  interval: number
}

const CYCLE_MS = 4600
/** When the second and third steps begin, as parts of the cycle. */
const STEPS_AT = [0.32, 0.68]

const STEPS = [
  { icon: 'forum', label: '近期对话', color: 'var(--mint)' },
  { icon: 'filter_list', label: '提取重点', color: 'var(--gold)' },
  { icon: 'psychology', label: '永久记忆', color: '#7bd88f' },
] as const

/** Repeats the three steps. If the user prefers reduced motion, only the first one is shown. */
function usePhases() {
  const [{ cycle, phase }, setPlace] = useState({ cycle: 0, phase: 0 })
  useEffect(() => {
    if (prefersReducedMotion()) return
    const next = phase < 2 ? { cycle, phase: phase + 1 } : { cycle: cycle + 1, phase: 0 }
    const [from, to] = [phase === 0 ? 0 : (STEPS_AT[phase - 1] ?? 0), STEPS_AT[phase] ?? 1]
    const timer = setTimeout(() => setPlace(next), (to - from) * CYCLE_MS)
    return () => clearTimeout(timer)
  }, [cycle, phase])
  return { cycle, phase }
}

const FlowStep = (props: { icon: IconName; label: string; color: string; active: boolean; done: boolean }) => {
  const { icon, label, color, active, done } = props
  return (
    <div
      className={styles.step}
      style={{ '--color': color } as CSSProperties}
      data-lit={active || done ? '' : undefined}
      data-active={active ? '' : undefined}
    >
      <span className={styles.tile}>
        <Icon name={done ? 'check' : icon} size={19} />
      </span>
      {label}
    </div>
  )
}

/** Explains how summaries are made, and shows how many messages are missing until the next one. */
export function AutoSummaryFlowPanel({ enabled, hasMemory, counted, interval }: AutoSummaryFlowPanelProps) {
  const { cycle, phase } = usePhases()
  const most = Math.min(Math.max(interval, 1), 100)
  const count = Math.min(Math.max(counted, 0), most)
  const captions = [
    '读取最近一段对话，不扫描全部历史',
    '保留关系、事件、约定和情绪变化',
    hasMemory ? '融合并更新已有永久记忆' : '生成第一份永久记忆',
  ]
  return (
    <div className={styles.panel}>
      <div className={styles.line}>
        <Icon name="auto_awesome" size={15} color="var(--accent-light)" />
        <strong>自动摘要流程</strong>
        <span className={styles.end}>{enabled ? '等待触发' : '流程预览'}</span>
      </div>
      <div className={styles.flow} role="img" aria-label="自动摘要流程：读取近期对话，提取重点，更新永久记忆">
        {STEPS.map((step, place) => (
          <div key={step.label} className={styles.part}>
            {place > 0 && (
              // a new element for each cycle, so that its animation starts together with the steps
              <span
                key={cycle}
                className={styles.connector}
                data-place={place}
                style={{ '--color': (STEPS[place] ?? step).color } as CSSProperties}
              />
            )}
            <FlowStep {...step} active={phase === place} done={phase > place} />
          </div>
        ))}
      </div>
      <p key={phase} className={styles.caption}>
        {captions[phase]}
      </p>
      {enabled ? (
        <div className={styles.progress}>
          <div className={styles.line}>
            触发进度
            <span className={styles.end}>
              {count} / {most} 条新消息
            </span>
          </div>
          <progress value={count} max={most} aria-label="触发进度" />
          <p>{count < most ? `再积累 ${most - count} 条新消息后自动整理` : '已达到整理条件，将在对话回复后自动执行'}</p>
        </div>
      ) : (
        <p className={styles.hint}>开启后从零累计新消息，不会回头整理以前的全部记录</p>
      )}
    </div>
  )
}
