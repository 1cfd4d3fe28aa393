import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { type AgentKind, fetchReviewStatus, showReviewStatusSheet } from '@/shared/contentReview'
import { normalizeCardType } from '@/shared/records/kinds'
import { showSnack } from '@/ui/feedback'
import { openLiveRoom } from './openAgentEntry'
import { ownAgents } from './ownAgents'
import { type CardStart, startAgentCard } from './startAgentCard'

/** Opens an agent in the form it is made for: a chat, a live room or a story. True when something was opened. */
export async function openAgentChat(agentId: string, cardType?: unknown, start: CardStart = {}): Promise<boolean> {
  if (!agentId.trim()) return false
  const type = normalizeCardType(cardType)
  if (type === 'GROUP' || type === 'GAME') return startAgentCard(agentId, start)
  if (type === 'LIVE') openLiveRoom(agentId, start)
  else if (start.replace) router.replace('/chat', agentId)
  else void router.push('/chat', agentId)
  return true
}

/** Only in these states can a review keep an agent from chatting. */
const STATES_TO_CHECK = [0, 2, 3]
const PATIENCE_MS = 5000

async function isOwnAgent(agentId: string): Promise<boolean> {
  await ownAgents.ensure()
  return ownAgents.state.get().value?.some((agent) => agent.agentId === agentId) ?? false
}

/**
 * Asks whether a review stands in the way, and shows it then: whoever waits there for its end may go on from it. When
 * nobody can tell in time, none does.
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
  // what is wrong with it, and how to mend that, is its author's affair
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

/** The chat button of an agent's card. */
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
