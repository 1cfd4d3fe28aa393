import { pagedHolder } from '@/core/pagedHolder'
import { fetchDelistedChatPage } from '@/shared/delistedChats'
import type { ConversationKind } from '@/shared/records/kinds'
import type { ConversationRef } from '@/shared/records/references'

/**
 * Chats that are no longer in the messages tab. `wanted` is always the first one, even if the service doesn't list it.
 */
export const createExportableChats = (kind: ConversationKind, wanted?: ConversationRef) =>
  pagedHolder<ConversationRef>({
    async load(page) {
      const answer = await fetchDelistedChatPage(kind, page)
      if (page > 0 || !wanted?.agentId || wanted.kind !== kind) return answer
      const isWanted = ({ agentId }: ConversationRef) => agentId === wanted.agentId
      const rest = answer.items.filter((chat) => !isWanted(chat))
      return { ...answer, items: [answer.items.find(isWanted) ?? wanted, ...rest] }
    },
    keyOf: ({ agentId }) => agentId,
  })
