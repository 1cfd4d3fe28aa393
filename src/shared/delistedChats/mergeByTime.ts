import type { ConversationRef } from '../records/references'

interface MergeInputs<C> {
  conversations: readonly C[]
  delisted: readonly ConversationRef[]
  idOf: (conversation: C) => string
  timeOf: (conversation: C) => number | undefined
  /** Whether the conversation stays at the top, for example because it is pinned. */
  isLeading: (conversation: C) => boolean
  /** Whether more conversations can be loaded. Chats that are older than the listed ones are left out until then. */
  hasMore: boolean
}

export type MergedConversation<C> = { readonly conversation: C } | { readonly delisted: ConversationRef }

/** Inserts the chats with agents that were taken down into a list of conversations, by time. */
export function mergeDelistedByTime<C>(inputs: MergeInputs<C>): MergedConversation<C>[] {
  const { conversations, delisted, idOf, timeOf, isLeading, hasMore } = inputs
  const taken = new Set(conversations.map(idOf))
  const fresh = delisted.filter(({ agentId }) => !taken.has(agentId) && taken.add(agentId))
  const activeAt = (chat: ConversationRef) => chat.lastActive?.getTime() ?? Number.NaN
  const timed = fresh.filter(({ lastActive }) => lastActive).toSorted((a, b) => activeAt(b) - activeAt(a))
  const merged: MergedConversation<C>[] = conversations.filter(isLeading).map((conversation) => ({ conversation }))
  let next = 0
  let oldest = Number.POSITIVE_INFINITY
  const takeUntil = (isDue: (chat: ConversationRef) => boolean) => {
    for (let chat = timed[next]; chat && isDue(chat); chat = timed[next]) {
      merged.push({ delisted: chat })
      next++
    }
  }
  for (const conversation of conversations) {
    if (isLeading(conversation)) continue
    const time = timeOf(conversation)
    if (time !== undefined) {
      takeUntil((chat) => activeAt(chat) > time)
      oldest = Math.min(oldest, time)
    }
    merged.push({ conversation })
  }
  if (hasMore) {
    takeUntil((chat) => activeAt(chat) >= oldest)
    return merged
  }
  takeUntil(() => true)
  return [...merged, ...fresh.filter(({ lastActive }) => !lastActive).map((delisted) => ({ delisted }))]
}
