import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { followConversationChanges, watchAllConversationChanges } from '@/shared/conversationChanges'
import { conversationKeyOf, type Road } from '../roads'
import { type Conversation, createConversation } from './conversation'
import { createMessageLog, type MessageLog } from './messageLog'
import type { ChatPartner } from './serverDraft'
import { followUnattended } from './unattended'

export type { Conversation, ConversationState } from './conversation'

const MOST_REMEMBERED = 5

/** What the conversations showed that were closed last, by their keys. */
const memory = perUser(() => {
  let kept: readonly { readonly key: string; readonly log: MessageLog }[] = []
  return {
    take(key: string): MessageLog | undefined {
      const found = kept.find((one) => one.key === key)
      kept = kept.filter((one) => one !== found)
      return found?.log
    },
    keep(key: string, log: MessageLog) {
      kept = [...kept, { key, log }].slice(-MOST_REMEMBERED)
    },
  }
})
// what is cleared or switched meanwhile must not be seen again
watchAllConversationChanges(memory.take)

const opened = new Map<string, { readonly conversation: Conversation; readonly pages: Set<Page> }>()

/** A chat can lie open twice, one page over the other: both show the same conversation and have one input. */
export function openConversation(page: Page, road: Road, id: string, partnerOf: () => ChatPartner): Conversation {
  const key = conversationKeyOf(road, id)
  const open = () => {
    const pages = new Set<Page>()
    const isInFront = () => [...pages].some((one) => one.isCurrent())
    const log = memory.take(key) ?? createMessageLog(road, id)
    const shared = { conversation: createConversation({ road, id, log, partnerOf, isInFront }), pages }
    opened.set(key, shared)
    return shared
  }
  const known = opened.get(key)
  const { conversation, pages } = known ?? open()
  // the banner of a message that the chat below doesn't show yet leads here
  if (known) void conversation.open()
  pages.add(page)
  followConversationChanges(key, page, () => void conversation.reopen())
  page.onClose(() => {
    pages.delete(page)
    if (pages.size > 0) return
    opened.delete(key)
    const log = conversation.close()
    if (log.get().extent === 'all') memory.keep(key, log)
  })
  return conversation
}

followUnattended((key) => opened.has(key))
