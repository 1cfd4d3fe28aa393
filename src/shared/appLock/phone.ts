import { appLockChannel } from '@/platform/appLock'
import {
  type AppLockEntry,
  type AppLockStatus,
  type InstalledApp,
  readAppLockStatus,
  readAppLocks,
  readInstalledApps,
} from './records'

/** What the phone can be asked and told. Nothing here fails: a host that can't answer leaves the neutral value. */

async function ask<T>(method: string, read: (answer: unknown) => T, complaint: string): Promise<T> {
  try {
    return read(await appLockChannel.invoke(method))
  } catch (error) {
    console.debug(complaint, error)
    return read(undefined)
  }
}

export const loadAppLockStatus = (): Promise<AppLockStatus> => ask('status', readAppLockStatus, '读取应用锁状态失败：')

export const loadAppLocks = (): Promise<AppLockEntry[]> => ask('locks', readAppLocks, '读取锁定列表失败：')

export const loadInstalledApps = (): Promise<InstalledApp[]> =>
  ask('installedApps', readInstalledApps, '读取已装应用失败：')

/** Answers whether the phone did it. */
async function tell(method: string, args: object | undefined, complaint: string): Promise<boolean> {
  try {
    await appLockChannel.invoke(method, args)
    return true
  } catch (error) {
    console.debug(complaint, error)
    return false
  }
}

export type AppLockCommand =
  /** The host takes up permissions that were granted meanwhile. */
  | 'sync'
  | 'openAppSettings'
  | 'openAutoStartSettings'
  | 'openUsageAccessSettings'
  | 'openOverlaySettings'
  | 'openAccessibilitySettings'

export const invokeAppLock = (method: AppLockCommand): Promise<boolean> => tell(method, undefined, `${method} 失败：`)

export const setAppLockEnabled = (enabled: boolean): Promise<boolean> =>
  tell('setEnabled', { enabled }, '切换应用锁开关失败：')

export const grantUnlock = (packageName: string): Promise<boolean> =>
  tell('grantUnlock', { package: packageName }, '解锁失败：')

/** The agent on whose behalf an app is locked, and to whom the user then has to talk. */
export interface LockingAgent {
  readonly agentId: string
  readonly agentName: string
  readonly agentAvatar?: string
}

export const addLock = (app: InstalledApp, { agentId, agentName, agentAvatar = '' }: LockingAgent): Promise<boolean> =>
  tell('addLock', { package: app.packageName, appName: app.appName, agentId, agentName, agentAvatar }, '上锁失败：')
