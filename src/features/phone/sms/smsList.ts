import { asyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { tellFailure } from '@/ui/feedback'
import { fetchSmsConversations } from './api'
import { smsOutbox } from './smsOutbox'

export const LIST_FAILED = '短信列表加载失败'

export function createSmsList(page: Pick<Page, 'alive' | 'onClose'>) {
  const list = asyncHolder(fetchSmsConversations)

  /** What is shown stays meanwhile, also when it fails. */
  async function refresh() {
    await list.refresh()
    const { error, loaded } = list.state.get()
    if (error && loaded && page.alive) tellFailure(error, LIST_FAILED)
  }

  // Whoever left a thread while a text was under way sees the answer here.
  let waiting = smsOutbox.state.get().length
  page.onClose(
    smsOutbox.state.watch(({ length }) => {
      if (length < waiting) void list.refresh()
      waiting = length
    }),
  )
  return { list, refresh }
}
