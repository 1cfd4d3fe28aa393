import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { onNetworkReturn } from '@/platform/network'
import { followConversationChanges, watchAllConversationChanges } from '@/shared/conversationChanges'
import { takeDueRepeat } from '../requestProgress'
import { chatRoad, groupRoad, placeOf, type Road } from '../roads'
import { type Conversation, createConversation } from './conversation'
import { createMessageLog, type MessageLog } from './messageLog'
import type { ChatPartner } from './serverDraft'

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

/** What waits for the network in a chat that nobody has open goes out as well; the next opening reads what came of it. */
function sendUnattended({ outbox, send }: Road) {
  const unattended = outbox.state.get().filter(({ place }) => !opened.has(place))
  for (const place of new Set(unattended.map((entry) => entry.place))) {
    const due = takeDueRepeat(unattended.filter((entry) => entry.place === place))
    if (due) outbox.send(due, (entry, { signal }) => send(entry, { signal, onDelivered() {} })).catch(() => {})
  }
}
for (const road of [chatRoad, groupRoad]) {
  const follow = () => sendUnattended(road)
  road.outbox.state.watch(follow)
  onNetworkReturn(follow)
  follow()
}
