interface Connection extends EventTarget {
  readonly type?: string
}

const connection = (globalThis.navigator as (Navigator & { connection?: Connection }) | undefined)?.connection

/** False on mobile data. True on Wi-Fi and cable, and where the browser doesn't say. */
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

/** True only when the phone says so. With a network, the service may still be out of reach. */
export const isOffline = (): boolean => globalThis.navigator?.onLine === false
