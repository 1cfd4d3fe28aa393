/*
 * Two small buttons tell the user about billing by tokens: a fixed badge, and a hint with the
 * estimated cost of the next reply. The hint reads the estimate and the billing key of the agent
 * from shared holders, and appears only if the estimate is current for that key. A tap on either
 * opens the same explanation.
 */
import type { MouseEvent } from 'react'
import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { billingKey } from '../billing'
import { contextEstimate, isUsageCurrent } from '../contextUsage'
import type { ContextUsage } from '../records/contextUsage'
import { nextCostText } from '../tokenTexts'
import { showBillingExplanation } from './chatSheets'
import styles from './tokenBillingNotes.module.css'

const explain = (agentId: string) => (event: MouseEvent) => {
  // the element behind the button can be tapped, too
  event.stopPropagation()
  haptic('selection')
  // Not awaited, because nothing here depends on when the explanation closes.
  void showBillingExplanation(agentId)
}

/** Shown next to the agent's author if the chat is billed by tokens. */
export const TokenBillingBadge = ({ agentId }: { agentId: string }) => (
  <button
    type="button"
    className={styles.badge}
    aria-label="按量计费，点开查看扣费方式"
    data-testid="chat-token-billing-badge"
    onClick={explain(agentId)}
  >
    <Icon name="data_usage" size={10} />
    按量计费
  </button>
)

/**
 * The unsupported model is checked first, so that the user learns of it even if there is no cost.
 * Undefined hides the hint.
 */
function describeCost(usage: ContextUsage): string | undefined {
  if (usage.modelUnsupported) return '当前模型不支持按量计费'
  const cost = nextCostText(usage)
  if (cost === undefined) return undefined
  // A waiver replaces the price only if there is one. Without a cost, the function has already
  // returned, so a waived reply shows nothing either.
  return usage.costWaived ? '本条由畅聊卡/限免覆盖' : `预计约 ${cost} 能量/条`
}

/** Shows what the next reply will cost, once this is known for the current settings. */
export function TokenCostHint({ agentId }: { agentId: string }) {
  const state = useHolder(contextEstimate.of(agentId))
  const key = useHolder(billingKey.of(agentId))
  const usage = isUsageCurrent(state, key) ? state.usage : undefined
  const text = usage && describeCost(usage)
  if (!text) return null
  return (
    <button type="button" className={styles.hint} data-testid="chat-token-cost-hint" onClick={explain(agentId)}>
      {usage.modelUnsupported ? (
        <Icon name="error_outline" size={14} color="var(--warning)" />
      ) : (
        <Icon name="bolt" size={14} color="var(--accent-light)" />
      )}
      <span>{text}</span>
      <Icon name="info_outlined" size={13} color="var(--text-dim)" />
    </button>
  )
}
