/*
 * Prices a chat reply, both for display and for charging. estimateReply adds up the tokens of the
 * context and turns them into a price range, while modelPrice gives the flat price per message.
 * replyPrice picks between the two, so a change to the estimate also changes what token-billed
 * users pay.
 */
import type { World } from '../../world/makeWorld'
import type { Person } from '../../world/records'
import { conversationMemories, openConversation } from '../conversationMemories'
import { canAnswer, MODELS, PRICING, TOKEN_BILLED_AGENT } from '../languageModels'

/** A Chinese character takes about one token. */
const tokensOf = (texts: readonly string[]) => texts.reduce((sum, text) => sum + text.length, 0)

/** How long replies are, in tokens. */
const SHORTEST = 80
/**
 * Only shapes the upper estimate and floorApplied; replyPrice charges by SHORTEST.
 */
const LONGEST = 400

interface WantedReply {
  readonly model_id: string
  /** The language model. */
  readonly type?: number | undefined
  readonly long_memory?: boolean | undefined
  readonly memory_rounds?: number | undefined
  /**
   * This and long_reply raise only flat prices; the token estimate doesn't read them.
   */
  readonly thinking_enabled?: boolean | undefined
  readonly long_reply?: boolean | undefined
}

/**
 * Model ids are strings, hence the conversion. An unknown or absent type falls back to the first
 * model.
 */
const modelOf = (type: number | undefined) => MODELS.find(({ id }) => id === String(type)) ?? MODELS[0]

/** Estimates the context of the next reply, and its price if it is billed by tokens. */
export function estimateReply(state: World, user: Person, wanted: WantedReply) {
  const { type, long_memory = false, memory_rounds } = wanted
  const model = modelOf(type)
  const agent = state.agents.get(wanted.model_id)
  const isForced = agent?.name === TOKEN_BILLED_AGENT
  const chat = state.chatOf(user.id, wanted.model_id)
  const messages = chat.messages.filter(({ isReset }) => !isReset)
  const memory = conversationMemories(state).of(user, openConversation(chat))
  const persona = user.personas.find(({ is_active }) => is_active)
  const { contextWindowTokens } = PRICING.longMemoryModels.find(({ catalogModelId }) => catalogModelId === type) ?? {
    contextWindowTokens: 32_000,
  }
  const allRounds = Math.ceil(messages.length / 2)
  // Without long memory the limit is 20 rounds, whatever memory_rounds says; with it, 0 or
  // undefined means 10,000. For example, 45 messages make 23 rounds, of which 20 are kept, so the
  // history is the last 40 messages.
  const limit = long_memory ? memory_rounds || 10_000 : 20
  const rounds = Math.min(limit, allRounds)
  const sections = {
    setting: 820 + tokensOf([agent?.introduction ?? '']),
    examples: 260,
    history: tokensOf(messages.slice(-rounds * 2).map(({ text }) => text)),
    memory: tokensOf([memory.content, ...memory.notes]),
    worldbook: 0,
    persona: tokensOf([persona?.persona_name ?? '', persona?.persona_prompt ?? '']),
    system: 410,
  }
  // Even an empty chat comes to at least 1490 tokens, from the fixed 820, 260 and 410.
  const input = Object.values(sections).reduce((sum, tokens) => sum + tokens, 0)
  const { inputPricePer1m: inputPrice = 0, outputPricePer1m: outputPrice = 0, cost_per_msg: least = 3 } = model ?? {}
  // Rounds up to whole units. With 5000 input tokens at 1000 per million and output at 5000, 80
  // output tokens give 5.4, so 6, and 400 give 7. A minimum of 8 would lift both to 8 and set
  // floorApplied.
  const priceOf = (output: number) => Math.ceil((input * inputPrice + output * outputPrice) / 1_000_000)
  return {
    sections: Object.entries(sections).map(([key, tokens]) => ({ key, label: key, tokens })),
    catalogModelId: type,
    totalTokens: input,
    historyRounds: rounds,
    historyRoundsLimit: limit,
    longMemory: long_memory,
    longMemoryRounds: memory_rounds || null,
    roundsLimited: Boolean(memory_rounds),
    historyComplete: rounds === allRounds,
    maxRoundsFit: 100,
    contextWindowTokens,
    tokenBilled: isForced || model?.billingMode === 'TOKEN' || long_memory,
    agentForced: isForced,
    modelUnsupported: !canAnswer(agent?.name, model?.id),
    estimatedInputTokens: input,
    estimatedOutputTokensMin: SHORTEST,
    estimatedOutputTokensMax: LONGEST,
    inputPricePer1m: inputPrice || null,
    outputPricePer1m: outputPrice || null,
    minCostPerReply: least,
    nextCostMin: Math.max(least, priceOf(SHORTEST)),
    nextCostMax: Math.max(least, priceOf(LONGEST)),
    floorApplied: priceOf(LONGEST) < least,
  }
}

/**
 * A missing pass counts as expired, and a pass no longer holds at the very moment it ends.
 */
const hasChatPass = ({ chatPassUntil = 0 }: Person, now: number) => chatPassUntil > now

/** What an answer in the phone's messenger costs. */
export const messengerPrice = (user: Person, now: number, price: number = PRICING.simSingleTurnCost): number =>
  hasChatPass(user, now) ? 0 : price

/** What a reply costs that isn't billed by tokens. A chat pass pays for the models that the app marks with it. */
export function modelPrice(user: Person, type: number | undefined, now: number): number {
  const { cost_per_msg = 1, chatPassCovered = true } = modelOf(type) ?? {}
  return chatPassCovered && hasChatPass(user, now) ? 0 : cost_per_msg
}

/** What the user pays for a reply. It must match the prices that the app has shown. */
export function replyPrice(state: World, user: Person, wanted: WantedReply, now: number): number {
  const { tokenBilled, nextCostMin } = estimateReply(state, user, wanted)
  // Returns before the chat pass and the multipliers come in, so a pass doesn't cover token-billed
  // replies.
  if (tokenBilled) return nextCostMin
  const price = modelPrice(user, wanted.type, now)
  // The factors multiply: a flat price of 3 becomes 6 for a long reply, and a price of 0 under a
  // pass stays 0.
  return price * (wanted.thinking_enabled ? PRICING.thinkingMultiplier : 1) * (wanted.long_reply ? 2 : 1)
}
