import { isAppResumed, onAppLifecycle, poller } from '@/core/appLife'
import { stateHolder } from '@/core/holders'
import { devicePrefs, type Prefs } from '@/platform/prefs'

const PERIOD_MS = 2 * 3_600_000
const CHECK_EVERY_MS = 30_000
/** No check for longer than this: the phone slept with the app in front. */
const LONGEST_STEP_MS = 3 * CHECK_EVERY_MS
/** Who was away for longer has rested: the count starts anew. */
const REST_MS = 30 * 60_000

const KEYS = {
  used: 'ai_usage_reminder_accumulated_ms',
  reminded: 'ai_usage_reminder_last_period',
  lastActive: 'ai_usage_reminder_last_active_ms',
} as const

/** Counts how long the app is in front, also across a restart, and asks for a rest after every two hours. */
export function createUsageReminder(store: Pick<Prefs, 'readInt' | 'write'> = devicePrefs, now = Date.now) {
  /** The time to report, in milliseconds, while the reminder shows. */
  const due = stateHolder<number | undefined>(undefined)
  /** Without the stretch that runs now. */
  let used = 0
  let runsSince: number | undefined
  /** Periods that were already reminded of. */
  let reminded = 0
  let lastActive: number | undefined
  /** Of the stretch that runs now. */
  let lastCheck = 0
  /** Nothing is written before the last count was read, or a quick start would wipe it out. */
  let isRestored = false

  const runningFor = () => (runsSince === undefined ? 0 : Math.max(now() - runsSince, 0))

  function save() {
    if (!isRestored) return
    const values = { used: used + runningFor(), reminded, lastActive: lastActive ?? now() }
    for (const name of ['used', 'reminded', 'lastActive'] as const)
      store.write(KEYS[name], values[name]).catch(() => {})
  }

  function leaveOutSleep() {
    const lastSeen = Math.max(lastCheck, runsSince ?? 0)
    const asleep = now() - lastSeen
    if (runsSince !== undefined && asleep > LONGEST_STEP_MS) {
      used += lastSeen - runsSince
      runsSince = now()
      if (asleep > REST_MS) used = reminded = 0
    }
    lastCheck = now()
  }

  function check() {
    if (runsSince === undefined) return
    leaveOutSleep()
    lastActive = now()
    const periods = Math.floor((used + runningFor()) / PERIOD_MS)
    if (due.get() === undefined && periods > reminded) {
      reminded = periods
      due.set(periods * PERIOD_MS)
    }
    save()
  }

  function resume() {
    if (runsSince === undefined && lastActive !== undefined && now() - lastActive > REST_MS) used = reminded = 0
    runsSince ??= now()
    check()
  }

  function rest() {
    if (runsSince === undefined) return
    leaveOutSleep()
    lastActive = now()
    used += runningFor()
    runsSince = undefined
    save()
  }

  async function restore() {
    try {
      const last = await store.readInt(KEYS.lastActive)
      if (last !== undefined && now() - last <= REST_MS) {
        const [savedUse = 0, savedReminders = 0] = [await store.readInt(KEYS.used), await store.readInt(KEYS.reminded)]
        used += Math.max(savedUse, 0)
        reminded = Math.max(reminded, savedReminders)
      }
    } catch {
      // the count begins at zero
    }
    isRestored = true
    check()
  }

  return {
    due,
    async start() {
      onAppLifecycle((state) => (state === 'resumed' ? resume() : rest()))
      poller(undefined, { every: CHECK_EVERY_MS, tick: check }).start()
      if (isAppResumed()) resume()
      await restore()
    },
    dismiss() {
      due.set(undefined)
      check()
    },
  }
}

export const usageReminder = createUsageReminder()
