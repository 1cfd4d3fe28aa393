import { pagedHolder } from '@/core/pagedHolder'
import { fetchSystemNotices, sendNoticeRead } from './api'
import type { SystemNotice } from './systemNotice'

const asRead = (notice: SystemNotice): SystemNotice => (notice.hasRead ? notice : { ...notice, hasRead: true })

export const countUnread = (notices: readonly SystemNotice[]): number =>
  notices.filter(({ hasRead }) => !hasRead).length

/** The system notices, newest first. Each opening of the page creates a new list, so that it is up to date. */
export function createSystemNoticeList() {
  /** Notices that were read here stay read after a reload, even if the service couldn't be told. */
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

    /** Doesn't wait for the service, and a failure doesn't matter. */
    markNoticeRead(notice: SystemNotice) {
      if (notice.hasRead) return
      void list.edit((notices) => notices.map((other) => (other === notice ? asRead(other) : other)))
      if (!notice.id) return
      readHere.add(notice.id)
      sendNoticeRead(notice.id).catch((error) => console.debug('消息已读状态更新失败', error))
    },

    /** Only changes this list. `noticeCounts.markNoticeCategorySeen` tells the service. */
    markAllLoadedRead() {
      for (const { id } of list.state.get().items) if (id) readHere.add(id)
      void list.edit((notices) => notices.map(asRead))
    },
  }
}

export type SystemNoticeList = ReturnType<typeof createSystemNoticeList>
