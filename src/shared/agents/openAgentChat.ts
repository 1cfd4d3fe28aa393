import { apiGet, loggingCall } from '@/core/api'
import { pickBool, pickTextOr } from '@/core/fields'
import { asJsonObject } from '@/core/json'
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { normalizeCardType } from '@/shared/records/kinds'
import { showInAppBanner } from '@/ui/feedback'
import { openLiveRoom } from './openAgentEntry'
import { type CardStart, startAgentCard } from './startAgentCard'

/** Opens an agent in the form it is made for: a chat, a live room or a story. True when something was opened. */
export async function openAgentChat(agentId: string, cardType?: unknown, start: CardStart = {}): Promise<boolean> {
  if (!agentId.trim()) return false
  const type = normalizeCardType(cardType)
  if (type === 'GROUP' || type === 'GAME') return startAgentCard(agentId, start)
  if (type === 'LIVE') openLiveRoom(agentId, start)
  else void router.push('/chat', agentId)
  return true
}

/** What an agent's author is told when a review keeps the agent from chatting. */
export const reviewNotice = {
  show(_agentId: string, reason: string) {
    showInAppBanner({ title: '暂时不能聊天', message: reason || '这个智能体正在审核，通过后才能聊天' })
  },
}

/** Only in these states can a review keep an agent from chatting. */
const STATES_TO_CHECK = [0, 2, 3]
const PATIENCE_MS = 5000

/** Asks whether a review stands in the way. When nobody can tell in time, none does. */
export async function ensureAgentChattable(
  agentId: string,
  reviewState: number | undefined,
  agentType: 'ORDINARY' | 'SIM_QQ' = 'ORDINARY',
): Promise<boolean> {
  if (reviewState === undefined || !STATES_TO_CHECK.includes(reviewState)) return true
  const query = { agent_type: agentType, agent_id: agentId }
  const asked = apiGet('/agent/content-review/status', { query, signal: AbortSignal.timeout(PATIENCE_MS) })
  const status = asJsonObject(await loggingCall(asked).catch(() => undefined))
  if (!status || pickBool(status, ['can_chat', 'canChat'], true)) return true
  reviewNotice.show(agentId, pickTextOr(status, ['reason']))
  return false
}

/** The chat button of an agent's card. */
export async function chatWithAgent(
  agent: { modelId: string; cardType?: unknown; reviewState?: number },
  start: CardStart = {},
): Promise<boolean> {
  haptic('medium')
  if (!(await ensureAgentChattable(agent.modelId, agent.reviewState)) || start.page?.alive === false) return false
  return openAgentChat(agent.modelId, agent.cardType, start)
}
