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

/** The messages of the conversations that were closed last. */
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
// the old messages must not appear again after the conversation was cleared or replaced
watchAllConversationChanges(memory.take)

const opened = new Map<string, { readonly conversation: Conversation; readonly pages: Set<Page> }>()

/** The same chat can be open on two pages, one above the other. They share the conversation and its input. */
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
  // the user may have tapped the banner of a message that isn't loaded yet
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
