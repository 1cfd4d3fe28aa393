import { isAppResumed, onAppLifecycle, poller } from '@/core/appLife'
import { stateHolder } from '@/core/holders'
import { devicePrefs, type Prefs } from '@/platform/prefs'
import { isUserWriting } from './steadyPage'
import { countUse, findReminder, markTold, type RestReminder, startUsage, type Usage } from './usage'

const CHECK_EVERY_MS = 30_000

const KEYS = {
  used: 'ai_usage_reminder_accumulated_ms',
  toldPeriods: 'ai_usage_reminder_last_period',
  lastSeen: 'ai_usage_reminder_last_active_ms',
  toldNight: 'ai_usage_reminder_night_key',
} as const

type Store = Pick<Prefs, 'readInt' | 'readText' | 'write'>

async function restoreUsage(store: Store, now: number): Promise<Usage> {
  const [used = 0, toldPeriods = 0, lastSeen = now, toldNight] = await Promise.all([
    store.readInt(KEYS.used),
    store.readInt(KEYS.toldPeriods),
    store.readInt(KEYS.lastSeen),
    store.readText(KEYS.toldNight),
  ])
  return { ...startUsage(now), used, toldPeriods, lastSeen, toldNight }
}

/** Counts how long the app is in the foreground, also across restarts, and reminds the user to rest. */
export function createUsageReminder(store: Store = devicePrefs, isWriting = isUserWriting) {
  const due = stateHolder<RestReminder | undefined>(undefined)
  /** Undefined until the stored count has been read. Otherwise a quick start would overwrite it. */
  let usage: Usage | undefined

  function count(wasInFront: boolean) {
    if (!usage) return
    usage = countUse(usage, Date.now(), wasInFront)
    const reminder = due.get() || !isAppResumed() || isWriting() ? undefined : findReminder(usage)
    if (reminder) {
      usage = markTold(usage, reminder)
      due.set(reminder)
    }
    for (const name of ['used', 'toldPeriods', 'lastSeen', 'toldNight'] as const) {
      const value = usage[name]
      if (value !== undefined) store.write(KEYS[name], value).catch(() => {})
    }
  }

  return {
    due,
    async start() {
      let wasInFront = isAppResumed()
      onAppLifecycle(() => {
        count(wasInFront)
        wasInFront = isAppResumed()
      })
      usage = await restoreUsage(store, Date.now()).catch(() => startUsage(Date.now()))
      count(false)
      poller(undefined, { every: CHECK_EVERY_MS, when: isAppResumed, tick: () => count(true) }).start()
    },
    dismiss() {
      due.set(undefined)
      count(true)
    },
  }
}

export const usageReminder = createUsageReminder()
