import { onAppLifecycle } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import {
  type AppLockEntry,
  type AppLockStatus,
  grantUnlock,
  loadAppLockStatus,
  loadAppLocks,
  setAppLockEnabled,
} from '@/shared/appLock'

export interface AppLockState {
  readonly status: AppLockStatus
  /** All locks on this phone, set by any agent. */
  readonly locks: readonly AppLockEntry[]
}

interface AppLockAsks {
  /** Asks the user whether to unlock an app without talking to the agent that has locked it. */
  confirmUnlock(lock: AppLockEntry): Promise<boolean>
  /** Resolves when the user has left the setup page. */
  openSetup(): Promise<unknown>
}

/**
 * Undefined until the phone has answered. Only the phone knows which locks are active, so they are read again after
 * each change and whenever the user returns to the app.
 */
export function createAppLock(page: Pick<Page, 'latest' | 'onClose'>, { confirmUnlock, openSetup }: AppLockAsks) {
  const state = stateHolder<AppLockState | undefined>(undefined)

  async function reload() {
    const isLatest = page.latest('appLock')
    const status = await loadAppLockStatus()
    const locks = await loadAppLocks()
    if (isLatest()) state.set({ status, locks })
  }

  page.onClose(onAppLifecycle((life) => life === 'resumed' && void reload()))
  void reload()
  return {
    state: state as Watchable<AppLockState | undefined>,
    reload,
    async setEnabled(enabled: boolean) {
      await setAppLockEnabled(enabled)
      await reload()
    },
    async forceUnlock(lock: AppLockEntry) {
      if (!(await confirmUnlock(lock))) return
      await grantUnlock(lock.packageName)
      await reload()
    },
    async openSetup() {
      await openSetup()
      await reload()
    },
  }
}
