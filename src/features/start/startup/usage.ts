/** How long the user has been using the app, and which reminders were shown. */
export interface Usage {
  /** Milliseconds in the foreground since the last long break. */
  readonly used: number
  /** For how many periods of use the user has already been reminded. */
  readonly toldPeriods: number
  readonly lastSeen: number
  /** The current night, identified by the day on which it began. Undefined during the day. */
  readonly night: string | undefined
  readonly usedTonight: number
  readonly toldNight: string | undefined
}

export type RestReminder = { readonly kind: 'usage'; readonly used: number } | { readonly kind: 'night' }

const MINUTE = 60_000
const PERIOD = 120 * MINUTE
/** After a longer break, the count starts again. */
const LONG_BREAK = 30 * MINUTE
/** If more time has passed since the last count, the phone was asleep, and this time doesn't count. */
const LONGEST_STEP = 1.5 * MINUTE
/** Users who only check a message at night aren't reminded. */
const NIGHT_PATIENCE = 15 * MINUTE

export const startUsage = (now: number): Usage => ({
  used: 0,
  toldPeriods: 0,
  lastSeen: now,
  night: undefined,
  usedTonight: 0,
  toldNight: undefined,
})

/** Returns the night that `now` belongs to, from 23:00 to 6:00 local time. */
export function findNight(now: number): string | undefined {
  const hour = new Date(now).getHours()
  if (hour >= 6 && hour < 23) return undefined
  return new Date(now - 6 * 60 * MINUTE).toDateString()
}

/** Adds the time since the last count. `wasInFront`: whether the app was in the foreground during that time. */
export function countUse(usage: Usage, now: number, wasInFront: boolean): Usage {
  const passed = Math.max(0, now - usage.lastSeen)
  const added = wasInFront && passed <= LONGEST_STEP ? passed : 0
  const night = findNight(now)
  const usedTonight = night === usage.night ? usage.usedTonight + added : 0
  const seen = { ...usage, lastSeen: now, night, usedTonight }
  return passed > LONG_BREAK ? { ...seen, used: 0, toldPeriods: 0 } : { ...seen, used: usage.used + added }
}

/** Returns the reminder that is due. */
export function findReminder({ used, toldPeriods, night, usedTonight, toldNight }: Usage): RestReminder | undefined {
  const periods = Math.floor(used / PERIOD)
  if (periods > toldPeriods) return { kind: 'usage', used: periods * PERIOD }
  return night && night !== toldNight && usedTonight >= NIGHT_PATIENCE ? { kind: 'night' } : undefined
}

export const markTold = (usage: Usage, reminder: RestReminder): Usage =>
  reminder.kind === 'night'
    ? { ...usage, toldNight: usage.night }
    : { ...usage, toldPeriods: Math.floor(reminder.used / PERIOD) }
