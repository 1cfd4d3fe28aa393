import { onAppLifecycle } from '@/core/appLife'
import { asJsonObject, textOf } from '@/core/json'
import type { AppTarget } from '@/core/router'
import { session } from '@/core/session'
import { nativeChannel, setBrowserForm } from '@/platform/host'
import { openFromOutside } from './connect'

const CHANNEL = 'com.tidewell/share'

// In a browser, other apps can't open this one.
setBrowserForm(CHANNEL, () => null)

const WAIT_STEP_MS = 300
const WAIT_STEPS = 40

export interface SharedLaunchTools {
  /** Returns what the app was opened for. Each request is only returned once. */
  consume(): Promise<unknown>
  /** Whether a user is signed in. */
  isReady(): Promise<boolean>
  open(...target: AppTarget): unknown
}

/**
 * Opens the chat with an agent on the simulated phone if this app was opened for that, by the phone's share menu or by
 * an app that the agent has locked.
 */
export function createSharedLaunch({ consume, isReady, open }: SharedLaunchTools) {
  let isBusy = false

  async function waitForStart(): Promise<boolean> {
    for (let step = 0; step < WAIT_STEPS; step++) {
      if (await isReady()) return true
      await new Promise((resolve) => setTimeout(resolve, WAIT_STEP_MS))
    }
    return false
  }

  return async function openSharedLaunch() {
    if (isBusy) return
    isBusy = true
    try {
      const launch = asJsonObject(await consume()) ?? {}
      const [targetId, imageUri, text, lockPackage, lockAppName] = [
        'targetId',
        'imageUri',
        'text',
        'lockPackage',
        'lockAppName',
      ].map((key) => textOf(launch[key])) as [string, string, string, string, string]
      if (!targetId || !(await waitForStart())) return
      void open('/dezIVChat', {
        model_id: targetId,
        ...((imageUri || text) && { shared: { image: imageUri, text } }),
        ...(lockPackage && { lock_package: lockPackage, lock_app_name: lockAppName }),
      })
    } catch (error) {
      console.warn('读取分享内容失败：', error)
    } finally {
      isBusy = false
    }
  }
}

const openSharedLaunch = createSharedLaunch({
  consume: () => nativeChannel(CHANNEL).invoke('consumeLaunch'),
  isReady: async () => Boolean((await session.readAccessToken()) && (await session.readUserId())),
  open: openFromOutside,
})

/** Call this once at start. */
export function followSharedLaunches() {
  void openSharedLaunch()
  onAppLifecycle((state) => {
    if (state === 'resumed') void openSharedLaunch()
  })
}
