import { derivedHolder, holderFamily, type Watchable } from '@/core/holders'
import { parseWhole } from '@/core/json'
import { THINKING_MODELS } from '@/shared/models'
import { aiPricing, type LongMemoryModel } from '@/shared/pricing'
import { chatModels, findSelectedModel, selectedModelId } from './chatModels'
import { contextEstimate, isUsageCurrent } from './contextUsage'
import type { ContextUsage } from './records/contextUsage'
import { forceTokenBilling, longMemory, memoryRoundsForSend, thinkingEnabled, thinkingForSend } from './replyOptions'
import { formatTokenCount, nextCostText, unitPriceText } from './tokenTexts'

/** All settings that change the cost of a reply, by agent id. An estimate with another key is out of date. */
export const billingKey = holderFamily(
  (agentId: string): Watchable<string> =>
    derivedHolder(() => {
      const modelId = selectedModelId.get()
      return `${modelId}|${memoryRoundsForSend(agentId) ?? '-'}|${thinkingForSend(modelId)}`
    }, [selectedModelId, chatModels, aiPricing, longMemory.of(agentId), ...THINKING_MODELS.map(thinkingEnabled.of)]),
  (key) => key,
)

/** Returns the estimate if it was made with the current settings. */
export function findCurrentUsage(agentId: string): ContextUsage | undefined {
  const state = contextEstimate.of(agentId).get()
  return isUsageCurrent(state, billingKey.of(agentId).get()) ? state.usage : undefined
}

/** The minimum cost and the capacity of long memory with this model. */
export const findLongMemoryModel = (modelId: string): LongMemoryModel | undefined =>
  aiPricing.get().longMemoryModels.find(({ catalogModelId }) => catalogModelId === parseWhole(modelId))

type BillingReason = 'AGENT_FORCED' | 'LONG_MEMORY' | 'MODEL_FORCED'

function billingReasonOf(agentId: string, usage: ContextUsage | undefined): BillingReason | undefined {
  if (forceTokenBilling.of(agentId).get() || usage?.agentForced) return 'AGENT_FORCED'
  if (memoryRoundsForSend(agentId) !== undefined) return 'LONG_MEMORY'
  return findSelectedModel()?.billingMode === 'TOKEN' ? 'MODEL_FORCED' : undefined
}

function describeReason(reason: string | undefined, rounds: number | undefined): string {
  if (reason === 'AGENT_FORCED')
    return '作者为这个智能体开启了按 token 计费（通常是因为设定很长）。和它聊天按实际用量扣能量，不享受畅聊卡和限免，只能用标有 token 单价的模型。'
  if (reason !== 'LONG_MEMORY') return '当前模型按实际用量扣能量。换一个按条计费的模型就恢复按条扣费。'
  const reach = rounds && rounds > 0 ? `只带最近 ${rounds} 轮` : '不限轮数，聊天记录带到模型上下文上限'
  return `你给这个角色开了长记忆（${reach}），回复按实际用量扣能量，聊得越长越贵，畅聊卡和限免不覆盖。觉得贵可以在侧边栏打开「限制轮数」，关掉长记忆就恢复按条计费。`
}

function describeNextReply(usage: ContextUsage): string | undefined {
  if (usage.modelUnsupported)
    return '当前模型没有 token 单价，发不出去。请在侧边栏的模型列表里换一个标着「按量」的模型。'
  const cost = nextCostText(usage)
  if (cost === undefined) return undefined
  const context = `当前上下文约 ${formatTokenCount(usage.totalTokens)} token`
  return usage.costWaived
    ? `${context}，下一条由畅聊卡/限免覆盖，不扣能量。`
    : `${context}，下一条大约 ${cost} 能量（回复长度按 TA 最近几条估，实际以扣费为准）。`
}

interface BillingExplanation {
  /** The prices of the selected model, if they are known. */
  readonly prices: string | undefined
  readonly paragraphs: readonly string[]
}

export function explainBilling(agentId: string): BillingExplanation {
  const usage = findCurrentUsage(agentId)
  const reason = billingReasonOf(agentId, usage) ?? usage?.billingReason
  const rounds = memoryRoundsForSend(agentId) ?? usage?.longMemoryRounds
  const least = usage?.minCostPerReply ?? findLongMemoryModel(selectedModelId.get())?.minCostPerReply
  const next = usage && describeNextReply(usage)
  return {
    prices: unitPriceText(usage) ?? unitPriceText(findSelectedModel()),
    paragraphs: [
      describeReason(reason, rounds),
      `每条扣费 =（输入 token × 输入单价 + 输出 token × 输出单价）÷ 1000（单价是每千 token 多少能量），向上取整；每条至少按这个模型的普通价扣${least === undefined ? '' : `（${least} 能量）`}，算出来更高才多扣。输入是这次发给模型的全部上下文（设定、记忆、聊天记录和你这句话），输出是 TA 的回复（开了深度思考时含思考过程）。`,
      '开始生成前会按「这次的输入 + 最长回复」先核一次余额，不够就不发出、不扣费，所以余额要比预估多留一些；实际只扣用掉的部分。',
      ...(next ? [next] : []),
      '每条实际扣了多少、用了多少 token，可以在「能量 › 明细」里查看。',
    ],
  }
}
