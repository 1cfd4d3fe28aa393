import { holderFamily, stateHolder } from '@/core/holders'
import { session } from '@/core/session'
import type { ContextUsage } from './records/contextUsage'

/** The last estimate for a chat. A new one leaves the old in place until it arrives. */
export interface ContextUsageState {
  readonly usage?: ContextUsage
  readonly loading: boolean
  /** The last try failed: then there is no estimate. */
  readonly failed: boolean
  /** The settings that it was made for, see `billingKey`. */
  readonly key?: string
}

const NO_USAGE: ContextUsageState = { loading: false, failed: false }

/** By agent. */
export const contextEstimate = holderFamily(
  (_agentId: string) => stateHolder(NO_USAGE),
  (key: string) => key,
)

session.onUserChange(() => {
  for (const holder of contextEstimate.all()) holder.reset()
})

export const isUsageCurrent = ({ failed, usage, key }: ContextUsageState, billingKey: string): boolean =>
  !failed && usage !== undefined && key === billingKey
