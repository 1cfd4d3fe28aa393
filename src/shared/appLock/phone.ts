import { appLockChannel } from '@/platform/appLock'
import {
  type AppLockEntry,
  type AppLockStatus,
  type InstalledApp,
  readAppLockStatus,
  readAppLocks,
  readInstalledApps,
} from './records'

/** The calls to the phone's app lock. None of them rejects: without an answer, they return false or empty values. */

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

/** Returns whether the phone has done it. */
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
  /** Lets the host check its permissions again. */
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

/** The agent that locks an app. The user has to talk to it to unlock the app. */
export interface LockingAgent {
  readonly agentId: string
  readonly agentName: string
  readonly agentAvatar?: string
}

export const addLock = (app: InstalledApp, { agentId, agentName, agentAvatar = '' }: LockingAgent): Promise<boolean> =>
  tell('addLock', { package: app.packageName, appName: app.appName, agentId, agentName, agentAvatar }, '上锁失败：')
