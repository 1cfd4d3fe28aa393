import { hasHost, nativeChannel } from './host'

/** Opens an address outside the app. The caller must check that it is a web address. Fails when nothing opens. */
export async function openInBrowser(address: string): Promise<void> {
  if (hasHost()) {
    await nativeChannel('com.tidewell/app').invoke('openInBrowser', { address })
    return
  }
  // not with "noopener": then we couldn't tell whether the browser has blocked the window
  const opened = window.open(address, '_blank')
  if (!opened) throw new Error('the browser has blocked the new window')
  opened.opener = null
}

/** Safari only opens windows during a tap, not after waiting for an answer. */
export const opensOnlyInTap = (): boolean => !hasHost() && globalThis.navigator?.vendor?.startsWith('Apple') === true
