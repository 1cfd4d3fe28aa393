import { pagedHolder } from '@/core/pagedHolder'
import { fetchSystemNotices, sendNoticeRead } from './api'
import type { SystemNotice } from './systemNotice'

const asRead = (notice: SystemNotice): SystemNotice => (notice.hasRead ? notice : { ...notice, hasRead: true })

export const countUnread = (notices: readonly SystemNotice[]): number =>
  notices.filter(({ hasRead }) => !hasRead).length

/** The service's notices to the user, newest first. Each opening of their page makes its own, and so loads anew. */
export function createSystemNoticeList() {
  /** What was read here stays so, also when the service never heard of it. */
  const readHere = new Set<string>()
  const list = pagedHolder({
    async load(page) {
      const answer = await fetchSystemNotices(page)
      return { ...answer, items: answer.items.map((notice) => (readHere.has(notice.id) ? asRead(notice) : notice)) }
    },
    keyOf: ({ id }) => id,
  })
  return {
    ...list,

    /** At once here; the service learns it when it can. */
    markNoticeRead(notice: SystemNotice) {
      if (notice.hasRead) return
      void list.edit((notices) => notices.map((other) => (other === notice ? asRead(other) : other)))
      if (!notice.id) return
      readHere.add(notice.id)
      sendNoticeRead(notice.id).catch((error) => console.debug('消息已读状态更新失败', error))
    },

    /** Only here: the count of unread notices tells the service. */
    markAllLoadedRead() {
      for (const { id } of list.state.get().items) if (id) readHere.add(id)
      void list.edit((notices) => notices.map(asRead))
    },
  }
}

export type SystemNoticeList = ReturnType<typeof createSystemNoticeList>
