import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'

const changed = stateHolder<{ readonly agentId: string } | undefined>(undefined)

/** Somebody has left while a picture of a chat was on its way, and now it is there: whoever shows that chat asks anew. */
export const announceChatLook = (agentId: string) => changed.set({ agentId })

export const followChatLook = (page: Pick<Page, 'onClose'>, agentId: string, refresh: () => unknown) =>
  page.onClose(changed.watch((change) => void (change?.agentId === agentId && refresh())))
