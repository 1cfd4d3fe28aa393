import { stateHolder, type Watchable } from '@/core/holders'
import type { IconName } from '../Icon'

/** A place on the screen for one message at a time. A new message replaces the current one at once. */
export interface Slot<T> extends Watchable<(T & { readonly id: number }) | undefined> {
  /** Returns an id for `remove`. */
  show(item: T): number
  /** Removes the message, unless a newer one has replaced it. */
  remove(id: number): void
  clear(): void
}

function makeSlot<T extends object>(): Slot<T> {
  const shown = stateHolder<(T & { readonly id: number }) | undefined>(undefined)
  let last = 0
  return {
    get: shown.get,
    watch: shown.watch,
    show(item) {
      const id = ++last
      shown.set({ ...item, id })
      return id
    },
    remove: (id) => shown.set((item) => (item?.id === id ? undefined : item)),
    clear: () => shown.set(undefined),
  }
}

export interface Toast {
  text: string
  place: 'bottom' | 'centre'
  seconds: number
  color?: string
}

export interface Snack {
  text: string
  seconds: number
  error: boolean
  icon?: IconName
  color?: string
  action?: { label: string; onTap: () => void }
  centred?: boolean
  testId?: string
}

export type NoticeKind = 'info' | 'success' | 'warning' | 'error'

export interface GameNotice {
  text: string
  kind: NoticeKind
}

export const toastSlot = makeSlot<Toast>()
export const snackSlot = makeSlot<Snack>()
export const gameNoticeSlot = makeSlot<GameNotice>()
/** Both kinds of top banner share one place. */
export const bannerSlot = makeSlot<BannerContent>()

export type BannerContent = InAppBannerContent | MicroChatBannerContent

export interface InAppBannerContent {
  kind: 'notice'
  title: string
  message: string
  icon: IconName
  imageUrl?: string
  accent: string
  onTap?: () => void
}

export interface MicroChatBannerContent {
  kind: 'microChat'
  /** usually the sender's name */
  title: string
  message: string
  avatarUrl?: string
  onTap?: () => void
}
