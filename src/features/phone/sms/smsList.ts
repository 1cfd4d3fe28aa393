import { asyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { isUnderWay } from '@/shared/outbox'
import { tellFailure } from '@/ui/feedback'
import { fetchSmsConversations } from './api'
import { smsOutbox } from './smsOutbox'

export const LIST_FAILED = '短信列表加载失败'

export function createSmsList(page: Pick<Page, 'alive' | 'isCurrent' | 'onClose'>) {
  const list = asyncHolder(fetchSmsConversations)

  /** Keeps the old list while it is loading and after a failure. */
  async function refresh() {
    await list.refresh()
    const { error, loaded } = list.state.get()
    if (error && loaded && page.alive) tellFailure(error, LIST_FAILED)
  }

  /**
   * Loads the list again when a reply arrives after the user has left the conversation. While a conversation is open
   * this isn't necessary, because the way back from there loads the list.
   */
  let underWay = smsOutbox.state.get().filter(isUnderWay)
  page.onClose(
    smsOutbox.state.watch((all) => {
      const isAnswered = underWay.some(({ id }) => !all.some((entry) => entry.id === id))
      underWay = all.filter(isUnderWay)
      if (isAnswered && page.isCurrent()) void list.refresh()
    }),
  )
  return { list, refresh }
}
