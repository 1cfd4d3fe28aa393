import { holderFamily, stateHolder } from '@/core/holders'
import { session } from '@/core/session'
import type { ContextUsage } from './records/contextUsage'

/** The last estimate for a chat. It is kept while a new one is being loaded. */
export interface ContextUsageState {
  readonly usage?: ContextUsage
  readonly loading: boolean
  /** The last request failed, so there is no estimate. */
  readonly failed: boolean
  /** The settings that the estimate was made with, see `billingKey`. */
  readonly key?: string
}

const NO_USAGE: ContextUsageState = { loading: false, failed: false }

/** By agent id. */
export const contextEstimate = holderFamily(
  (_agentId: string) => stateHolder(NO_USAGE),
  (key: string) => key,
)

session.onUserChange(() => {
  for (const holder of contextEstimate.all()) holder.reset()
})

export const isUsageCurrent = ({ failed, usage, key }: ContextUsageState, billingKey: string): boolean =>
  !failed && usage !== undefined && key === billingKey
