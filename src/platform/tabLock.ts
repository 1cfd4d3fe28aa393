/** False on pages without TLS, which have no locks. */
export const knowsOtherTabs = (): boolean => globalThis.navigator?.locks !== undefined

/**
 * Reserves a name among all tabs of this browser, at the latest until this tab is closed. Resolves to a function that
 * releases it, or to undefined when another tab holds it. A browser that blocks the app's data refuses locks: tabs then
 * share nothing, and every name is free.
 */
export function holdName(name: string): Promise<(() => void) | undefined> {
  return new Promise((resolve) => {
    const wait = (lock: Lock | null) => {
      if (!lock) return resolve(undefined)
      return new Promise<void>((letGo) => resolve(letGo))
    }
    navigator.locks.request(name, { ifAvailable: true }, wait).catch(() => resolve(() => {}))
  })
}

/** Runs an action while no other tab runs one with the same name. */
export async function takeTurn<T>(name: string, run: () => Promise<T>): Promise<T> {
  if (!knowsOtherTabs()) return run()
  let running: Promise<T> | undefined
  const start = () => {
    running = run()
    return running
  }
  // without a lock if the browser refuses it
  return navigator.locks.request(name, start).catch(() => running ?? start())
}

const readHeldNames = async (): Promise<string[]> => {
  const { held = [] } = await navigator.locks.query().catch(() => ({ held: [] }))
  return held.map(({ name = '' }: LockInfo) => name)
}

/** Whether any tab holds a name with this beginning, apart from the given one. */
export async function isHeldElsewhere(beginning: string, own: string): Promise<boolean> {
  return (await readHeldNames()).some((name) => name.startsWith(beginning) && name !== own)
}

export interface Agreement {
  readonly value: string
  letGo(): void
}

/**
 * Makes tabs that do the same thing at the same time use the same value: that of the first tab, until it calls `letGo`.
 * Storage would be too slow, because tabs learn of changes with a delay. The value must not contain blanks. Fails after
 * a second, in case the phone has suspended another tab in the middle of this.
 */
export function agreeOnValue(subject: string, own: string): Promise<Agreement> {
  return navigator.locks.request('agreement', { signal: AbortSignal.timeout(1000) }, async () => {
    for (const name of await readHeldNames()) {
      const end = name.indexOf(' ')
      if (name.slice(end + 1) === subject) return { value: name.slice(0, end), letGo() {} }
    }
    const letGo = await holdName(`${own} ${subject}`)
    return { value: own, letGo: letGo ?? (() => {}) }
  })
}
