interface Connection extends EventTarget {
  readonly type?: string
}

const connection = (globalThis.navigator as (Navigator & { connection?: Connection }) | undefined)?.connection

/** Whether nobody pays for what is loaded now. Where the browser doesn't tell, it counts as free. */
export const isUnmetered = (): boolean => ['wifi', 'ethernet', 'unknown', undefined].includes(connection?.type)

export function onNetworkChange(listener: () => void): () => void {
  connection?.addEventListener('change', listener)
  return () => connection?.removeEventListener('change', listener)
}

/** The phone says that it has a network again. */
export function onNetworkReturn(listener: () => void): () => void {
  globalThis.window?.addEventListener('online', listener)
  return () => globalThis.window?.removeEventListener('online', listener)
}

/** Only a phone that says so is: one that has a network may still reach nobody. */
export const isOffline = (): boolean => globalThis.navigator?.onLine === false
