/*
 * Estimates what the next reply will cost, empties or resets a conversation, and puts a voice to a
 * message for energy. The routes meet in the message list of the user's chat: a reset marks
 * messages, and the estimate then leaves the marked ones out. The estimate is pure arithmetic over
 * that list and the price tables and takes no payment, while speech charges the purse and keeps
 * its result on the message.
 */
import { refuse } from '../http/answers'
import type { Service } from '../server'
import { canAnswer, MODELS, PRICING, TOKEN_BILLED_AGENT } from '../shared/languageModels'

/** A Chinese character takes about one token. */
const tokensOf = (texts: readonly string[]) => texts.reduce((sum, text) => sum + text.length, 0)

/** What stands beside the conversation: the estimate of its context, and the ways to begin anew. */
export default function addChatTools(service: Service) {
  const { state } = service

  service.get(
    '/newChat/context-estimate',
    { query: { model_id: 'id', type: 'int?', long_memory: 'bool?', memory_rounds: 'int?', thinking_enabled: 'bool?' } },
    ({ user, query }) => {
      // An unknown or absent type falls back to the first model, so prices are still found; the
      // context window is looked up separately and falls back to 32,000.
      const model = MODELS.find(({ id }) => id === String(query.type)) ?? MODELS[0]
      const agent = state.agents.get(query.model_id)
      const isForced = agent?.name === TOKEN_BILLED_AGENT
      const messages = state.chatOf(user.id, query.model_id).messages.filter(({ isReset }) => !isReset)
      const { contextWindowTokens } = PRICING.longMemoryModels.find(
        ({ catalogModelId }) => catalogModelId === query.type,
      ) ?? { contextWindowTokens: 32_000 }
      // A round is two messages, and a leftover one counts as a whole round: five messages make
      // three.
      const allRounds = Math.ceil(messages.length / 2)
      // Without long memory the limit is 20 rounds. With it, a missing or zero memory_rounds means
      // 10,000.
      const limit = query.long_memory ? query.memory_rounds || 10_000 : 20
      const rounds = Math.min(limit, allRounds)
      // History counts the newest rounds only: 50 messages make 25 rounds, the limit of 20 wins,
      // and the last 40 messages are counted.
      const sections = {
        setting: 820 + tokensOf([agent?.introduction ?? '']),
        examples: 260,
        history: tokensOf(messages.slice(-rounds * 2).map(({ text }) => text)),
        memory: 140,
        worldbook: 0,
        persona: 36,
        system: 410,
      }
      const input = Object.values(sections).reduce((sum, tokens) => sum + tokens, 0)
      const {
        inputPricePer1m: inputPrice = 0,
        outputPricePer1m: outputPrice = 0,
        cost_per_msg: least = 3,
      } = model ?? {}
      // Prices are per million tokens and round up. With 2,000 tokens in at 1,000 and 80 out at
      // 2,000, the sum is 2.16, so the price is 3. The answer then raises it to the least cost per
      // message where it falls below.
      const priceOf = (output: number) => Math.ceil((input * inputPrice + output * outputPrice) / 1_000_000)
      return {
        sections: Object.entries(sections).map(([key, tokens]) => ({ key, label: key, tokens })),
        catalogModelId: query.type,
        totalTokens: input,
        historyRounds: rounds,
        historyRoundsLimit: limit,
        longMemory: query.long_memory ?? false,
        longMemoryRounds: query.memory_rounds || null,
        roundsLimited: Boolean(query.memory_rounds),
        historyComplete: rounds === allRounds,
        maxRoundsFit: 100,
        contextWindowTokens,
        tokenBilled: isForced || model?.billingMode === 'TOKEN' || query.long_memory === true,
        agentForced: isForced,
        modelUnsupported: !canAnswer(agent?.name, model?.id),
        estimatedInputTokens: input,
        estimatedOutputTokensMin: 80,
        estimatedOutputTokensMax: 400,
        inputPricePer1m: inputPrice || null,
        outputPricePer1m: outputPrice || null,
        minCostPerReply: least,
        nextCostMin: Math.max(least, priceOf(80)),
        nextCostMax: Math.max(least, priceOf(400)),
        floorApplied: priceOf(400) < least,
      }
    },
  )

  service.get('/model/deleteMessageByUser', { query: { model_id: 'id' } }, ({ user, query }) => {
    // Setting the length empties the very array the chat holds, so the messages are gone, unlike
    // after a reset.
    state.chatOf(user.id, query.model_id).messages.length = 0
  })

  service.get('/model/resetMessageByUser', { query: { model_id: 'id' } }, ({ user, query }) => {
    // The messages stay in the list; only the mark keeps them out of the context estimate.
    for (const message of state.chatOf(user.id, query.model_id).messages) message.isReset = true
  })

  const SPEECH = { body: { model_id: 'id', text: 'text', comment_id: 'id', request_id: 'text?' } } as const
  service.post('/ai/TTS', SPEECH, ({ user, body }) => {
    const message = state.chatOf(user.id, body.model_id).messages.find(({ id }) => id === body.comment_id)
    if (!message) throw refuse(404, '消息不存在')
    const { ttsBaseCost, ttsBillingUnitCharacters } = PRICING
    // Only the first request for a message pays. The stored voiceUrl answers later ones without a
    // charge, even if they send another text.
    if (!message.voiceUrl) {
      // A begun unit costs as much as a full one, hence the rounding up.
      user.purse.pay('energy', ttsBaseCost * Math.ceil(body.text.length / ttsBillingUnitCharacters), '语音播放')
      message.voiceUrl = `/media/voices/${message.id}.wav`
    }
    return { audio_url: message.voiceUrl }
  })
}
