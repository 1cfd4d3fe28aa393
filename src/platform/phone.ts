import { hasHost, nativeChannel } from './host'

export type HapticKind = 'selection' | 'light' | 'medium' | 'heavy'

const LENGTHS: Record<HapticKind, number> = { selection: 5, light: 10, medium: 20, heavy: 35 }

/** Vibrates briefly, if the phone can. */
export function haptic(kind: HapticKind = 'selection') {
  // before the first tap browsers refuse this and log a warning
  if (typeof navigator !== 'undefined' && navigator.userActivation?.hasBeenActive !== false)
    navigator.vibrate?.(LENGTHS[kind])
}

/** Closes the app. Pages can't close themselves in a browser, so there an empty page is shown. */
export async function exitApp() {
  if (hasHost()) await nativeChannel('com.tidewell/app').invoke('exit')
  else window.location.replace('about:blank')
}
