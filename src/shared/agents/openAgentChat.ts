import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { type AgentKind, fetchReviewStatus, showReviewStatusSheet } from '@/shared/contentReview'
import { normalizeCardType } from '@/shared/records/kinds'
import { showSnack } from '@/ui/feedback'
import { openLiveRoom } from './openAgentEntry'
import { ownAgents } from './ownAgents'
import { type CardStart, startAgentCard } from './startAgentCard'

/** Opens an agent as a chat, a live room or a story, depending on its kind. Returns whether something was opened. */
export async function openAgentChat(agentId: string, cardType?: unknown, start: CardStart = {}): Promise<boolean> {
  if (!agentId.trim()) return false
  const type = normalizeCardType(cardType)
  if (type === 'GROUP' || type === 'GAME') return startAgentCard(agentId, start)
  if (type === 'LIVE') openLiveRoom(agentId, start)
  else if (start.replace) router.replace('/chat', agentId)
  else void router.push('/chat', agentId)
  return true
}

/** The only review states in which an agent may be unable to chat. */
const STATES_TO_CHECK = [0, 2, 3]
const PATIENCE_MS = 5000

async function isOwnAgent(agentId: string): Promise<boolean> {
  await ownAgents.ensure()
  return ownAgents.state.get().value?.some((agent) => agent.agentId === agentId) ?? false
}

/**
 * Returns whether the agent can chat. If its review prevents that, the author sees the review and can start the chat
 * from there once it has passed. Without an answer in time, the agent counts as able to chat.
 */
export async function ensureAgentChattable(
  agentId: string,
  reviewState: number | undefined,
  options: { kind?: AgentKind; page?: Pick<Page, 'alive'>; onEdit?: () => void } = {},
): Promise<boolean> {
  const { kind, page, onEdit } = options
  if (reviewState === undefined || !STATES_TO_CHECK.includes(reviewState)) return true
  const asked = fetchReviewStatus({ agentId, kind }, AbortSignal.timeout(PATIENCE_MS))
  const status = await asked.catch(() => undefined)
  if (!status || status.canChat) return true
  // only the author sees the reasons and can correct the agent
  const isOwn = await isOwnAgent(agentId)
  if (page?.alive === false) return false
  if (!isOwn) {
    showSnack('这个智能体暂时不能聊天，过些时候再来看看')
    return false
  }
  let wantsChat = false
  const onChat = () => {
    wantsChat = true
  }
  await showReviewStatusSheet({ agentId, kind, initial: status, onEdit, onChat })
  return wantsChat
}

/** For the chat button of an agent's card. */
export async function chatWithAgent(
  agent: { agentId: string; cardType?: unknown; reviewState?: number },
  start: CardStart = {},
): Promise<boolean> {
  haptic('medium')
  const onEdit = () => void router.push('/editAgent', agent.agentId)
  const isOpen = await ensureAgentChattable(agent.agentId, agent.reviewState, { page: start.page, onEdit })
  if (!isOpen || start.page?.alive === false) return false
  return openAgentChat(agent.agentId, agent.cardType, start)
}
