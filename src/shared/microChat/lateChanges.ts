import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'

const changed = stateHolder<{ readonly agentId: string } | undefined>(undefined)

/**
 * The agent has written by itself, or somebody has left while a picture or an answer was on its way, and now it is there:
 * whoever shows that chat asks anew.
 */
export const announceLateChange = (agentId: string) => changed.set({ agentId })

export const followLateChanges = (page: Pick<Page, 'onClose'>, agentId: string, refresh: () => unknown) =>
  followAllLateChanges(page, (changedId) => changedId === agentId && refresh())

export const followAllLateChanges = (page: Pick<Page, 'onClose'>, refresh: (agentId: string) => unknown) =>
  page.onClose(changed.watch((change) => void (change && refresh(change.agentId))))
