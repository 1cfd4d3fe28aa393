import { nativeChannel } from './host'

/**
 * The lock that an agent may put on another app of the phone. The host keeps the locks, watches which app is in front
 * and covers a locked one. It must refuse `addLock` while "enabled" is false, and always for the home screen, the
 * settings and the phone, and it reports "manufacturer" in lower case. A browser can lock nothing, and says so.
 */
export const appLockChannel = nativeChannel('com.tidewell/app_lock')
