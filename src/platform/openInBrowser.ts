import { hasHost, nativeChannel } from './host'

/** Opens an address outside the app. The caller sees to it that it is one of the web. Fails when nothing opens. */
export async function openInBrowser(address: string): Promise<void> {
  if (hasHost()) {
    await nativeChannel('com.tidewell/app').invoke('openInBrowser', { address })
    return
  }
  // With "noopener" nobody could tell whether the browser has blocked it.
  const opened = window.open(address, '_blank')
  if (!opened) throw new Error('the browser has blocked the new window')
  opened.opener = null
}

/** Safari opens a window only right in a tap, and no longer once an answer has been waited for. */
export const opensOnlyInTap = (): boolean => !hasHost() && globalThis.navigator?.vendor?.startsWith('Apple') === true
