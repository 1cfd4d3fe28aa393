import { router } from '@/core/router'
import type { CardType } from '@/shared/records/kinds'

/** With `replace`, the room replaces the current page. */
export function openLiveRoom(agentId: string, { replace = false } = {}) {
  const id = agentId.trim()
  if (!id) return
  if (replace) router.replace('/liveRoom', id)
  else void router.push('/liveRoom', id)
}

/** Opens an agent that the user has tapped in a list. */
export function openAgentEntry(agentId: string, cardType: CardType | undefined) {
  if (cardType === 'LIVE') openLiveRoom(agentId)
  else if (agentId.trim()) void router.push('/modelInfo', agentId)
}
