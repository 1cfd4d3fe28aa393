import type { JsonObject } from '@/core/json'
import { readBatteryState } from '@/platform/battery'
import { isAppLockReady, loadAppLockStatus, loadAppLocks, loadInstalledApps } from '@/shared/appLock'

/** The longest time that a message waits for this data. */
const PATIENCE_MS = 2000
const LOW_BATTERY = 20

async function askPhone<T>(question: () => Promise<T>, complaint: string): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const patience = new Promise<undefined>((done) => {
    timer = setTimeout(() => done(undefined), PATIENCE_MS)
  })
  try {
    return await Promise.race([question(), patience])
  } catch (error) {
    console.debug(complaint, error)
    return undefined
  } finally {
    clearTimeout(timer)
  }
}

async function describeBattery(): Promise<string | undefined> {
  const battery = await readBatteryState()
  if (!battery || battery.charging || battery.level > LOW_BATTERY) return undefined
  return `用户的手机电量只剩 ${battery.level}%，没有在充电。`
}

interface LockPrompt {
  /** The locked app from which the user has come, in order to ask the agent to unlock it. */
  readonly lockPackage: string
  readonly lockAppName: string
}

/**
 * Collects what a message tells the agent about the real phone: a low battery, the apps that the agent can lock, and
 * those that it has locked.
 */
export function createPhoneFacts(agentId: string, { lockPackage, lockAppName }: LockPrompt) {
  let prompt: JsonObject = lockPackage ? { lockPackage, lockAppName } : {}
  let areAppsTold = false
  /** Listing many apps can take longer than a message waits. The next message then contains the list. */
  let listing: Promise<string[] | undefined> | undefined

  async function listLockableApps(): Promise<string[] | undefined> {
    const status = await loadAppLockStatus()
    if (!status.enabled || !isAppLockReady(status)) return undefined
    const apps = await loadInstalledApps()
    return apps.length > 0 ? apps.map(({ appName }) => appName) : undefined
  }
  async function findUntoldApps() {
    if (areAppsTold) return undefined
    listing ??= listLockableApps()
    const apps = await listing
    // ask again with the next message, as the user may have allowed app locks by then
    if (!apps) listing = undefined
    return apps
  }
  const listLockedApps = async () =>
    (await loadAppLocks())
      .filter((lock) => lock.agentId === agentId)
      .map(({ packageName, appName }) => `${packageName}|${appName}`)

  return async (): Promise<JsonObject> => {
    // only the first message mentions the locked app
    const asked = prompt
    prompt = {}
    const [deviceHint, lockableApps, lockedApps] = await Promise.all([
      askPhone(describeBattery, '读取电量失败：'),
      askPhone(findUntoldApps, '读取可锁应用名单失败：'),
      askPhone(listLockedApps, '读取已锁应用失败：'),
    ])
    areAppsTold ||= lockableApps !== undefined
    return { ...asked, deviceHint, lockableApps, lockedApps }
  }
}
