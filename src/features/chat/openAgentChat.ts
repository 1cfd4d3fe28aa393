import { router } from '@/core/router'
import { normalizeCardType } from '@/shared/records/kinds'
import { type CardStart, startAgentCard } from './startAgentCard'

/** Opens an agent in the form it is made for: a chat, a live room or a story. True when something was opened. */
export async function openAgentChat(agentId: string, mode?: unknown, card: CardStart = {}): Promise<boolean> {
  if (!agentId.trim()) return false
  const type = normalizeCardType(mode)
  if (type === 'GROUP' || type === 'GAME') return startAgentCard(agentId, card)
  void router.push(type === 'LIVE' ? '/liveRoom' : '/chat', agentId)
  return true
}
