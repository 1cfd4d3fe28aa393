/** How long the app is in use, and when that calls for a rest. */
export interface Usage {
  /** Milliseconds with the app in front, since the last long break. */
  readonly used: number
  /** How many periods of that the user was told of. */
  readonly toldPeriods: number
  readonly lastSeen: number
  /** Which night it is, named by the day on which it began, and how long the app was in front in it. */
  readonly night: string | undefined
  readonly usedTonight: number
  readonly toldNight: string | undefined
}

export type RestReminder = { readonly kind: 'usage'; readonly used: number } | { readonly kind: 'night' }

const MINUTE = 60_000
const PERIOD = 120 * MINUTE
/** Who was away for longer has rested: the count starts anew. */
const LONG_BREAK = 30 * MINUTE
/** Nobody has looked for longer than this: the phone slept with the app in front. */
const LONGEST_STEP = 1.5 * MINUTE
/** Whoever only looks at a message at night need not be sent to bed. */
const NIGHT_PATIENCE = 15 * MINUTE

export const startUsage = (now: number): Usage => ({
  used: 0,
  toldPeriods: 0,
  lastSeen: now,
  night: undefined,
  usedTonight: 0,
  toldNight: undefined,
})

/** From 23:00 to 6:00 on the user's own clock. */
export function findNight(now: number): string | undefined {
  const hour = new Date(now).getHours()
  if (hour >= 6 && hour < 23) return undefined
  return new Date(now - 6 * 60 * MINUTE).toDateString()
}

/** Counts until now; `wasInFront` since it was last seen. */
export function countUse(usage: Usage, now: number, wasInFront: boolean): Usage {
  const passed = Math.max(0, now - usage.lastSeen)
  const added = wasInFront && passed <= LONGEST_STEP ? passed : 0
  const night = findNight(now)
  const usedTonight = night === usage.night ? usage.usedTonight + added : 0
  const seen = { ...usage, lastSeen: now, night, usedTonight }
  return passed > LONG_BREAK ? { ...seen, used: 0, toldPeriods: 0 } : { ...seen, used: usage.used + added }
}

/** What the user should be told now. */
export function findReminder({ used, toldPeriods, night, usedTonight, toldNight }: Usage): RestReminder | undefined {
  const periods = Math.floor(used / PERIOD)
  if (periods > toldPeriods) return { kind: 'usage', used: periods * PERIOD }
  return night && night !== toldNight && usedTonight >= NIGHT_PATIENCE ? { kind: 'night' } : undefined
}

export const markTold = (usage: Usage, reminder: RestReminder): Usage =>
  reminder.kind === 'night'
    ? { ...usage, toldNight: usage.night }
    : { ...usage, toldPeriods: Math.floor(reminder.used / PERIOD) }
