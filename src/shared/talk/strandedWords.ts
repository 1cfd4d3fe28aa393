import { type FeatureOutbox, isOfOtherTab, type OutboxEntry } from '@/shared/outbox'
import { showInAppBanner } from '@/ui/feedback'

interface Talks {
  /** Whether a page with this conversation is open. It shows failures by itself. */
  hasPage(place: string): boolean
  open(place: string): void
}

/** Says that a message has failed. `open` leads to the conversation, which still has the text. */
export function tellStranded({ text, reason, isOffline }: OutboxEntry, title: string, open: () => void) {
  const why = reason?.trim().replace(/[。！]$/u, '') || (isOffline ? '网络连接失败' : '点开聊天可以再发一次')
  showInAppBanner({ title, message: `${why}：${text}`, icon: 'error_outline', onTap: open })
}

/**
 * Tells users at once if a message fails after they have left the conversation, not only at its next opening. Returns a
 * function that says whether the user was told about an entry.
 */
export function followStranded(
  outbox: Pick<FeatureOutbox, 'state'>,
  { hasPage, open }: Talks,
): (entry: OutboxEntry) => boolean {
  const told = new Set<string>()
  let known: ReadonlyMap<string, OutboxEntry['state']> = new Map()

  outbox.state.watch((entries) => {
    const before = known
    known = new Map(entries.map(({ id, state }) => [id, state]))
    for (const entry of entries) {
      const { id, state, text, place } = entry
      if (state === 'sending') told.delete(id)
      const hasFailed = state === 'refused' || state === 'undelivered'
      // entries from before a restart are no news
      const isNews = hasFailed && before.has(id) && before.get(id) !== state && !told.has(id)
      if (!isNews || !text || hasPage(place)) continue
      told.add(id)
      const title = state === 'refused' ? '有一条消息没有发出去' : '有一条消息没有收到回复'
      void isOfOtherTab(entry).then((isOther) => isOther || tellStranded(entry, title, () => open(place)))
    }
  })
  return ({ id }) => told.has(id)
}
