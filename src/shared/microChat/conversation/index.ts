import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { followConversationChanges, watchAllConversationChanges } from '@/shared/conversationChanges'
import { placeOf, type Road } from '../roads'
import { type Conversation, createConversation } from './conversation'
import { createMessageLog, type MessageLog } from './messageLog'
import type { ChatPartner } from './serverDraft'
import { followUnattended } from './unattended'

export type { Conversation, ConversationState } from './conversation'

const MOST_REMEMBERED = 5

/** What the conversations showed that were closed last, by place. */
const memory = perUser(() => {
  let kept: readonly { readonly place: string; readonly log: MessageLog }[] = []
  return {
    take(place: string): MessageLog | undefined {
      const found = kept.find((one) => one.place === place)
      kept = kept.filter((one) => one !== found)
      return found?.log
    },
    keep(place: string, log: MessageLog) {
      kept = [...kept, { place, log }].slice(-MOST_REMEMBERED)
    },
  }
})
// what is cleared or switched meanwhile must not be seen again
watchAllConversationChanges(memory.take)

const opened = new Map<string, { readonly conversation: Conversation; readonly pages: Set<Page> }>()

/** A chat can lie open twice, one page over the other: both show the same conversation and have one input. */
export function openConversation(page: Page, road: Road, id: string, partnerOf: () => ChatPartner): Conversation {
  const place = placeOf(road, id)
  const open = () => {
    const pages = new Set<Page>()
    const isInFront = () => [...pages].some((one) => one.isCurrent())
    const log = memory.take(place) ?? createMessageLog(road, id)
    const shared = { conversation: createConversation({ road, id, log, partnerOf, isInFront }), pages }
    opened.set(place, shared)
    return shared
  }
  const known = opened.get(place)
  const { conversation, pages } = known ?? open()
  // the banner of a message that the chat below doesn't show yet leads here
  if (known) void conversation.open()
  pages.add(page)
  followConversationChanges(place, page, () => void conversation.reopen())
  page.onClose(() => {
    pages.delete(page)
    if (pages.size > 0) return
    opened.delete(place)
    const log = conversation.close()
    if (log.get().extent === 'all') memory.keep(place, log)
  })
  return conversation
}

followUnattended((place) => opened.has(place))
