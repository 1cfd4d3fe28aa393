/** Only a page that came over a safe connection knows of other tabs. */
export const knowsOtherTabs = (): boolean => globalThis.navigator?.locks !== undefined

/**
 * Holds a name against all other pages and tabs of this browser, until the tab ends at the latest. Answers the way to
 * let go, or nothing while somebody else holds it.
 */
export function holdName(name: string): Promise<(() => void) | undefined> {
  return new Promise((resolve, reject) => {
    const wait = (lock: Lock | null) => {
      if (!lock) return resolve(undefined)
      return new Promise<void>((letGo) => resolve(letGo))
    }
    navigator.locks.request(name, { ifAvailable: true }, wait).catch(reject)
  })
}

/** Whether a name that begins like this is held anywhere, besides the given one. */
export async function isHeldElsewhere(beginning: string, own: string): Promise<boolean> {
  const { held = [] } = await navigator.locks.query()
  return held.some(({ name = '' }) => name.startsWith(beginning) && name !== own)
}

export interface Agreement {
  readonly value: string
  letGo(): void
}

/**
 * One value for all tabs that do the same thing at the same moment: that of the first one, until it lets go. Storage is
 * too slow for that: each tab hears a little later what another has written. A value has no blanks. Fails after a second,
 * should a phone have put another tab to sleep in the middle of this.
 */
export function agreeOnValue(subject: string, own: string): Promise<Agreement> {
  return navigator.locks.request('agreement', { signal: AbortSignal.timeout(1000) }, async () => {
    const { held = [] } = await navigator.locks.query()
    for (const { name = '' } of held) {
      const end = name.indexOf(' ')
      if (name.slice(end + 1) === subject) return { value: name.slice(0, end), letGo() {} }
    }
    const letGo = await holdName(`${own} ${subject}`)
    return { value: own, letGo: letGo ?? (() => {}) }
  })
}
