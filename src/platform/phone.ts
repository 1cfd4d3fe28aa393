import { hasHost, nativeChannel } from './host'

export type HapticKind = 'selection' | 'light' | 'medium' | 'heavy'

const LENGTHS: Record<HapticKind, number> = { selection: 5, light: 10, medium: 20, heavy: 35 }

/** A touch that can be felt; nothing where the phone has no such thing. */
export function haptic(kind: HapticKind = 'selection') {
  // before the first tap browsers refuse, and complain in the console
  if (typeof navigator !== 'undefined' && navigator.userActivation?.hasBeenActive !== false)
    navigator.vibrate?.(LENGTHS[kind])
}

/** Closes the app. A browser lets no page close itself, so there an empty last page is shown. */
export async function exitApp() {
  if (hasHost()) await nativeChannel('com.tidewell/app').invoke('exit')
  else window.location.replace('about:blank')
}
