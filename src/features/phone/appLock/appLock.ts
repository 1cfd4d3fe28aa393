import { onAppLifecycle } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type AppLockEntry, type AppLockStatus, loadAppLockStatus, loadAppLocks } from '@/shared/appLock'

export interface AppLockState {
  readonly status: AppLockStatus
  /** Each lock of the phone, whoever set it. */
  readonly locks: readonly AppLockEntry[]
}

/** What the phone says of its locks; nothing until it has answered. Read anew at each return from its settings. */
export function createAppLock(page: Pick<Page, 'latest' | 'onClose'>) {
  const state = stateHolder<AppLockState | undefined>(undefined)

  async function reload() {
    const isLatest = page.latest('appLock')
    const status = await loadAppLockStatus()
    const locks = await loadAppLocks()
    if (isLatest()) state.set({ status, locks })
  }

  page.onClose(onAppLifecycle((life) => life === 'resumed' && void reload()))
  void reload()
  return { state: state as Watchable<AppLockState | undefined>, reload }
}
