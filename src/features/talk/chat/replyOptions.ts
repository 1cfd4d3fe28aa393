import { derivedHolder, holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { session } from '@/core/session'
import type { ChatModel } from '@/shared/models'
import { aiPricing, clampNumber } from '@/shared/pricing'
import { chatModels, findSelectedModel, selectedModelId } from './chatModels'
import { contextEstimate } from './contextUsage'

/** How replies are asked for, and what one costs. */

/** Whether a reply is shown while it is being written. */
export const streamReplies = stateHolder(true)

/** No control sets it yet; requests and prices already know it. */
export const longReply = stateHolder(false)

const sameText = (key: string) => key

/** By model: the user wants it to think before it answers. */
export const thinkingEnabled = holderFamily((_modelId: string) => stateHolder(false), sameText)

/** Both cost more: the next user of this device has not chosen them. */
session.onUserChange(() => {
  for (const isEnabled of thinkingEnabled.all()) isEnabled.reset()
  for (const settings of longMemory.all()) settings.reset()
})

/** By agent: its author has all chats with it billed by tokens. */
export const forceTokenBilling = holderFamily((_agentId: string) => stateHolder(false), sameText)

export interface LongMemorySettings {
  readonly enabled: boolean
  readonly rounds: number | undefined
  /** The user has set the number of rounds; else the service decides. */
  readonly limitRounds: boolean
}

export const NO_LONG_MEMORY: LongMemorySettings = { enabled: false, rounds: undefined, limitRounds: false }

/** By agent. */
export const longMemory = holderFamily((_agentId: string) => stateHolder(NO_LONG_MEMORY), sameText)

export const thinkingForSend = (modelId: string): boolean =>
  chatModels.get().some(({ id, thinkingSupported }) => id === modelId && thinkingSupported) &&
  thinkingEnabled.of(modelId).get()

/** How many past rounds the model gets to read; 0 leaves it to the service, nothing means no long memory. */
export function memoryRoundsForSend(agentId: string): number | undefined {
  const { enabled, limitRounds, rounds } = longMemory.of(agentId).get()
  if (!enabled || !findSelectedModel()?.longMemorySupported) return undefined
  if (!limitRounds) return 0
  const { longMemoryDefaultRounds, longMemoryMinRounds, longMemoryMaxRounds } = aiPricing.get()
  return clampNumber(rounds ?? longMemoryDefaultRounds, longMemoryMinRounds, longMemoryMaxRounds)
}

export const billedByTokens = (model: ChatModel, hasLongMemory: boolean): boolean =>
  model.billingMode === 'TOKEN' || (hasLongMemory && model.longMemorySupported)

function isTokenBilled(agentId: string): boolean {
  const model = findSelectedModel()
  const { failed, usage } = contextEstimate.of(agentId).get()
  return (
    forceTokenBilling.of(agentId).get() ||
    (!failed && usage?.tokenBilled === true) ||
    (model !== undefined && billedByTokens(model, longMemory.of(agentId).get().enabled))
  )
}

/** By agent: whether the next reply is billed by the tokens it takes, at no fixed price. */
export const tokenBilled = holderFamily(
  (agentId: string): Watchable<boolean> =>
    derivedHolder(
      () => isTokenBilled(agentId),
      [forceTokenBilling.of(agentId), contextEstimate.of(agentId), longMemory.of(agentId), chatModels, selectedModelId],
    ),
  sameText,
)

/** Energy for one reply; nothing when it is billed by tokens. */
export function replyEnergyCost(agentId: string): number | undefined {
  if (isTokenBilled(agentId)) return undefined
  const thinking = thinkingForSend(selectedModelId.get()) ? aiPricing.get().thinkingMultiplier : 1
  return (findSelectedModel()?.costPerMsg ?? 1) * thinking * (longReply.get() ? 2 : 1)
}
