import { hasHost, nativeChannel } from './host'

/** Opens an address outside the app. The caller sees to it that it is one of the web. */
export async function openInBrowser(address: string): Promise<void> {
  if (hasHost()) await nativeChannel('com.tidewell/app').invoke('openInBrowser', { address })
  else window.open(address, '_blank', 'noopener')
}
