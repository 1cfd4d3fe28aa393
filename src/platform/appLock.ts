import { nativeChannel } from './host'

/**
 * Lets an agent lock other apps of the phone. The Android host stores the locks, watches which app is in front and
 * covers a locked one. It must refuse `addLock` while "enabled" is false, and always for the home screen, the settings
 * and the phone. It reports "manufacturer" in lower case. A browser can't lock anything, and says so.
 */
export const appLockChannel = nativeChannel('com.tidewell/app_lock')
