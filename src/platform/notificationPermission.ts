import { hasHost, nativeChannel } from './host'

/** "denied" can still be asked for, "blocked" only be changed in the phone's own settings. */
export type NotificationPermission = 'granted' | 'denied' | 'blocked'

const channel = nativeChannel('com.tidewell/notifications')

/** In browsers, "default" means that the user was never asked. */
const fromBrowser = (permission: string): NotificationPermission =>
  permission === 'granted' ? 'granted' : permission === 'denied' ? 'blocked' : 'denied'

export async function readNotificationPermission(): Promise<NotificationPermission> {
  if (hasHost()) return channel.invoke('readPermission')
  // some browsers notify only for apps on the home screen
  return typeof Notification === 'undefined' ? 'blocked' : fromBrowser(Notification.permission)
}

export async function requestNotificationPermission(): Promise<NotificationPermission> {
  if (hasHost()) return (await channel.invoke<NotificationPermission | null>('requestPermission')) ?? 'denied'
  return fromBrowser(await Notification.requestPermission())
}

/** Answers false in a browser, whose settings no page can open. */
export async function openNotificationSettings(): Promise<boolean> {
  if (hasHost()) await channel.invoke('openSettings')
  return hasHost()
}
