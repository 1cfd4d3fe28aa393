import { parseWhole } from '@/core/json'
import { formatTokenPrices } from '@/shared/models'
import { aiPricing, clampNumber } from '@/shared/pricing'
import { findCurrentUsage, findLongMemoryModel } from './billing'
import { findSelectedModel, selectedModelId } from './chatModels'
import { contextEstimate } from './contextUsage'
import type { ContextUsage } from './records/contextUsage'
import { longMemory, memoryRoundsForSend } from './replyOptions'
import { nextCostText } from './tokenTexts'

/** How far long memory reaches with the selected model, and what it costs. */
export interface LongMemoryPlan {
  readonly isSupported: boolean
  /** The minimum cost of a reply, if it is known. */
  readonly leastCost: number | undefined
  readonly prices: string | undefined
  readonly minimum: number
  readonly maximum: number
  /** The user's choice, limited to what the model can hold. */
  readonly rounds: number
  readonly contextTokens: number | undefined
  readonly costLine: string
}

function describeCost(usage: ContextUsage | undefined): string {
  const cost = usage && nextCostText(usage)
  if (cost === undefined) return '每条预计费用计算中…'
  return usage?.costWaived ? '本条由畅聊卡/限免覆盖' : `每条预计约 ${cost} 能量`
}

const isPositive = (count: number | undefined): count is number => count !== undefined && count > 0

export function planLongMemory(agentId: string): LongMemoryPlan {
  const modelId = selectedModelId.get()
  const model = findSelectedModel()
  const { longMemoryMinRounds: minimum, longMemoryMaxRounds, longMemoryDefaultRounds } = aiPricing.get()
  const listed = findLongMemoryModel(modelId)
  const { failed, usage } = contextEstimate.of(agentId).get()
  const measured = !failed && usage?.catalogModelId === parseWhole(modelId) ? usage : undefined
  const fitting = [measured?.maxRoundsFit, listed?.staticMaxRounds].find(isPositive) ?? longMemoryMaxRounds
  const maximum = Math.max(Math.min(fitting, longMemoryMaxRounds), minimum)
  return {
    isSupported: model?.longMemorySupported === true,
    leastCost: listed?.minCostPerReply ?? model?.costPerMsg,
    prices: model && formatTokenPrices(model),
    minimum,
    maximum,
    rounds: clampNumber(longMemory.of(agentId).get().rounds ?? longMemoryDefaultRounds, minimum, maximum),
    contextTokens: measured?.contextWindowTokens ?? listed?.contextWindowTokens,
    costLine: describeCost(findCurrentUsage(agentId)),
  }
}

/** The number of rounds to request. The selected model may hold fewer than the user has set. */
export function fittingRounds(agentId: string): number | undefined {
  const rounds = memoryRoundsForSend(agentId)
  return rounds && Math.min(rounds, planLongMemory(agentId).maximum)
}

const inBrackets = (text: string | undefined) => (text === undefined ? '' : `（${text}）`)
const describeLeast = ({ leastCost }: LongMemoryPlan) =>
  `每条至少按普通价扣${inBrackets(leastCost === undefined ? undefined : `当前模型 ${leastCost} 能量`)}`

export function describeLongMemory(plan: LongMemoryPlan, isOn: boolean): string {
  if (!plan.isSupported) return '当前模型暂未开放长记忆'
  const billing = `按 token 计费${inBrackets(plan.prices)}，${describeLeast(plan)}`
  return isOn
    ? `已开启 · ${billing}，聊得越长越贵；接近上下文上限觉得贵可以打开「限制轮数」。畅聊卡不覆盖`
    : `让角色记住尽可能多的聊天记录。开启后${billing}，畅聊卡不覆盖`
}

export const askForLongMemory = (plan: LongMemoryPlan): string =>
  `开启后，这个角色默认不限轮数：聊天记录带到当前模型的上下文上限为止，回复改为按 token 计费${plan.prices ? `：${plan.prices}` : ''}。\n\n${describeLeast(plan)}，聊得越长越贵；接近上下文上限觉得贵，可以在侧边栏打开「限制轮数」，只带最近几轮。畅聊卡和限免不覆盖长记忆，关闭后恢复按条计费。`
