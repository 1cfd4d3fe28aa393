import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'

const changed = stateHolder<{ readonly agentId: string } | undefined>(undefined)

/**
 * Makes an open chat load again, because something has arrived late: an agent has written by itself, or a picture or
 * answer has arrived after the user had left.
 */
export const announceLateChange = (agentId: string) => changed.set({ agentId })

export const followLateChanges = (page: Pick<Page, 'onClose'>, agentId: string, refresh: () => unknown) =>
  followAllLateChanges(page, (changedId) => changedId === agentId && refresh())

export const followAllLateChanges = (page: Pick<Page, 'onClose'>, refresh: (agentId: string) => unknown) =>
  page.onClose(changed.watch((change) => void (change && refresh(change.agentId))))
