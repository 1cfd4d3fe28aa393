import { hasHost, nativeChannel } from './host'

/** "denied" can still be asked for, "blocked" only be changed in the phone's own settings. */
export type NotificationPermission = 'granted' | 'denied' | 'blocked'

const channel = nativeChannel('com.tidewell/notifications')

/** In browsers, "default" means that the user was never asked. */
const fromBrowser = (permission: string): NotificationPermission =>
  permission === 'granted' ? 'granted' : permission === 'denied' ? 'blocked' : 'denied'

export async function readNotificationPermission(): Promise<NotificationPermission> {
  if (hasHost()) return channel.invoke('readPermission')
  return fromBrowser(Notification.permission)
}

export async function requestNotificationPermission(): Promise<NotificationPermission> {
  if (hasHost()) return (await channel.invoke<NotificationPermission | null>('requestPermission')) ?? 'denied'
  return fromBrowser(await Notification.requestPermission())
}

/** Fails in a browser, whose settings no page can open. */
export async function openNotificationSettings(): Promise<void> {
  if (!hasHost()) throw new Error('a browser opens no settings')
  await channel.invoke('openSettings')
}
