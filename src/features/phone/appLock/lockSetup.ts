import { onAppLifecycle } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type AppLockStatus, invokeAppLock, isAppLockReady, loadAppLockStatus } from '@/shared/appLock'
import { showSnack } from '@/ui/feedback'
import type { SetupStep } from './setupSteps'

interface SetupState {
  /** Undefined until the phone has answered. */
  readonly status: AppLockStatus | undefined
  /** Keys of the steps whose settings were opened during this visit. */
  readonly opened: ReadonlySet<string>
}

/** Reads the permissions again whenever the user returns from the phone's settings. */
export function createLockSetup(page: Pick<Page, 'alive' | 'latest' | 'onClose'>) {
  const state = stateHolder<SetupState>({ status: undefined, opened: new Set() })

  async function reload() {
    const isLatest = page.latest('appLockSetup')
    const status = await loadAppLockStatus()
    if (!isLatest()) return
    state.patch({ status })
    // the host must apply the new permissions
    if (isAppLockReady(status)) await invokeAppLock('sync')
  }

  page.onClose(onAppLifecycle((life) => life === 'resumed' && void reload()))
  void reload()
  return {
    state: state as Watchable<SetupState>,
    async open({ key, opens }: Pick<SetupStep, 'key' | 'opens'>) {
      state.set(({ status, opened }) => ({ status, opened: new Set(opened).add(key) }))
      if (!(await invokeAppLock(opens)) && page.alive) {
        await invokeAppLock('openAppSettings')
        showSnack('这台手机没找到对应设置页，已打开应用详情，请在里面找找')
      }
      // no "resumed" event follows if the settings open inside the app
      await reload()
    },
  }
}
