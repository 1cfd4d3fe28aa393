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
  /** Each lock of the phone, whoever set it. */
  readonly locks: readonly AppLockEntry[]
}

interface AppLockAsks {
  /** Whether an app shall be freed without asking the agent that locked it. */
  confirmUnlock(lock: AppLockEntry): Promise<boolean>
  /** Resolves when the steps to the permissions have been left. */
  openSetup(): Promise<unknown>
}

/**
 * What the phone says of its locks; nothing until it has answered. The phone alone knows what holds, so it is read anew
 * after each change and at each return from its settings.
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
