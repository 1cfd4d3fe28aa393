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
