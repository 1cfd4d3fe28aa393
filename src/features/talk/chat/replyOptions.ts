import { derivedHolder, holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { session } from '@/core/session'
import type { ChatModel } from '@/shared/models'
import { aiPricing, clampNumber } from '@/shared/pricing'
import { chatModels, findSelectedModel, selectedModelId } from './chatModels'
import { contextEstimate } from './contextUsage'

/** Whether replies are shown while they are being written. */
export const streamReplies = stateHolder(true)

/** There is no control for it yet, but requests and prices already support it. */
export const longReply = stateHolder(false)

const sameText = (key: string) => key

/** Whether the model should think before it answers, by model id. */
export const thinkingEnabled = holderFamily((_modelId: string) => stateHolder(false), sameText)

/** Both make replies more expensive, so the next user of this device starts without them. */
session.onUserChange(() => {
  for (const isEnabled of thinkingEnabled.all()) isEnabled.reset()
  for (const settings of longMemory.all()) settings.reset()
})

/** Whether the agent's author requires billing by tokens, by agent id. */
export const forceTokenBilling = holderFamily((_agentId: string) => stateHolder(false), sameText)

export interface LongMemorySettings {
  readonly enabled: boolean
  readonly rounds: number | undefined
  /** The user has limited the number of rounds. Otherwise the service decides. */
  readonly limitRounds: boolean
}

export const NO_LONG_MEMORY: LongMemorySettings = { enabled: false, rounds: undefined, limitRounds: false }

/** By agent id. */
export const longMemory = holderFamily((_agentId: string) => stateHolder(NO_LONG_MEMORY), sameText)

export const thinkingForSend = (modelId: string): boolean =>
  chatModels.get().some(({ id, thinkingSupported }) => id === modelId && thinkingSupported) &&
  thinkingEnabled.of(modelId).get()

/** How many earlier rounds the model should read. 0 lets the service decide, undefined means no long memory. */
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

/** Whether the next reply is billed by tokens instead of a fixed price, by agent id. */
export const tokenBilled = holderFamily(
  (agentId: string): Watchable<boolean> =>
    derivedHolder(
      () => isTokenBilled(agentId),
      [forceTokenBilling.of(agentId), contextEstimate.of(agentId), longMemory.of(agentId), chatModels, selectedModelId],
    ),
  sameText,
)

/** The energy for one reply, or undefined if it is billed by tokens. */
export function replyEnergyCost(agentId: string): number | undefined {
  if (isTokenBilled(agentId)) return undefined
  const thinking = thinkingForSend(selectedModelId.get()) ? aiPricing.get().thinkingMultiplier : 1
  return (findSelectedModel()?.costPerMsg ?? 1) * thinking * (longReply.get() ? 2 : 1)
}
