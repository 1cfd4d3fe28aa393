import { router } from '@/core/router'
import { openChats } from '@/shared/openChats'
import { isOfOtherTab, type OutboxEntry } from '@/shared/outbox'
import { showInAppBanner } from '@/ui/feedback'
import { agentOfPlace } from './archivePlace'
import { replyOutbox } from './replyOutbox'

/** Whose authors know that they came to nothing. */
const told = new Set<string>()
let known: ReadonlyMap<string, OutboxEntry['state']> = new Map()

/** The chat has the words. */
function tellStranded({ place, state, text, reason, isOffline }: OutboxEntry) {
  const why = reason?.trim().replace(/[。！]$/u, '') || (isOffline ? '网络连接失败' : '点开聊天可以再发一次')
  showInAppBanner({
    title: state === 'refused' ? '有一条消息没有发出去' : '有一条消息没有收到回复',
    message: `${why}：${text}`,
    icon: 'error_outline',
    onTap: () => void router.show('/chat', agentOfPlace(place)),
  })
}

/** Whoever has left a chat learns at once when a message of theirs came to nothing, and not only at the next opening. */
replyOutbox.state.watch((entries) => {
  const before = known
  known = new Map(entries.map(({ id, state }) => [id, state]))
  for (const entry of entries) {
    const { id, state, text, place } = entry
    if (state === 'sending') told.delete(id)
    const hasFailed = state === 'refused' || state === 'undelivered'
    // what an earlier app has left is no news
    const isNews = hasFailed && before.has(id) && before.get(id) !== state && !told.has(id)
    if (!isNews || !text || openChats.hasPage(agentOfPlace(place))) continue
    told.add(id)
    void isOfOtherTab(entry).then((isOther) => isOther || tellStranded(entry))
  }
})

export const isStrandingTold = ({ id }: OutboxEntry): boolean => told.has(id)
