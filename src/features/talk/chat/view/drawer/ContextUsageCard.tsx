import { useLayoutEffect, useRef, useState } from 'react'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import {
  type ContextSegment,
  explainContextUsage,
  forecastCost,
  groupContextSegments,
  measureSegments,
  summariseContextUsage,
} from '../../contextSegments'
import type { ContextUsageState } from '../../contextUsage'
import type { ContextUsage } from '../../records/contextUsage'
import { formatTokenCount } from '../../tokenTexts'
import styles from './ContextUsageCard.module.css'

interface ContextUsageCardProps {
  state: ContextUsageState
  /** The settings have changed since the estimate was made. */
  isStale: boolean
  onRefresh: () => void
  /** Only set if the chat is billed by tokens. */
  onExplain?: () => void
}

/** Shows how long the context is, what it consists of, and what the next reply will cost. */
export function ContextUsageCard({ state, isStale, onRefresh, onExplain }: ContextUsageCardProps) {
  const usage = state.failed ? undefined : state.usage
  const summary = usage ? summariseContextUsage(usage) : state.failed ? '暂时算不出来' : '正在计算…'
  return (
    <section className={styles.card} data-testid="chat-context-usage-card">
      <header className={styles.head}>
        <span className={styles.badge}>
          <Icon name="data_usage" size={19} />
        </span>
        <div className={styles.words}>
          <h4>上下文长度</h4>
          <p data-testid="chat-context-usage-total">{summary}</p>
        </div>
        <span className={styles.end}>
          {state.loading || isStale ? (
            <Spinner size={16} label="正在重新计算" />
          ) : (
            <IconButton
              icon="refresh"
              size={18}
              label="重新计算"
              testId="chat-context-usage-refresh"
              onTap={onRefresh}
            />
          )}
        </span>
      </header>
      {usage && <UsageDetails usage={usage} />}
      {usage?.tokenBilled && !isStale && <BillingPanel usage={usage} onExplain={onExplain} />}
      {state.failed && <p className={styles.note}>暂时算不出来，不影响聊天。可以点右上角重试。</p>}
    </section>
  )
}

function UsageDetails({ usage }: { usage: ContextUsage }) {
  const segments = groupContextSegments(usage)
  return (
    <>
      <SegmentBar segments={segments.filter(({ tokens }) => tokens > 0)} />
      <ul className={styles.legend}>
        {segments.map(({ key, label, color, tokens }) => (
          <li key={key} data-empty={tokens > 0 ? undefined : ''}>
            <i style={{ background: color }} />
            {label}
            <span>{tokens > 0 ? formatTokenCount(tokens) : '—'}</span>
          </li>
        ))}
      </ul>
      <p className={styles.note}>{explainContextUsage(usage)}</p>
    </>
  )
}

function SegmentBar({ segments }: { segments: readonly ContextSegment[] }) {
  const bar = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(0)
  useLayoutEffect(() => setWidth(bar.current?.clientWidth ?? 0), [])
  const widths = measureSegments(
    segments.map(({ tokens }) => tokens),
    width,
  )
  const parts = segments.map(({ label, tokens }) => `${label}${formatTokenCount(tokens)}`)
  return (
    <div ref={bar} className={styles.bar} role="img" aria-label={`上下文组成：${parts.join('，')}`}>
      {segments.map(({ key, color }, place) => (
        <i key={key} style={{ width: widths[place], background: color }} data-testid={`chat-context-segment-${key}`} />
      ))}
    </div>
  )
}

function BillingPanel({ usage, onExplain }: { usage: ContextUsage; onExplain?: () => void }) {
  const { title, detail } = forecastCost(usage)
  return (
    <div className={styles.billing} data-testid="chat-context-usage-billing">
      <p className={styles.cost}>
        <Icon name={usage.modelUnsupported ? 'error_outline' : 'bolt'} size={16} />
        {title}
      </p>
      {detail && <p className={styles.note}>{detail}</p>}
      {onExplain && (
        <button
          type="button"
          className={styles.explain}
          data-testid="chat-context-usage-explain"
          onClick={() => onExplain()}
        >
          怎么扣费
        </button>
      )}
    </div>
  )
}
