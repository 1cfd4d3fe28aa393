import { asJsonObject, type JsonObject, parseJson, readRawText } from '@/core/json'
import { hasHost } from '@/platform/host'

export interface AppLockStatus {
  /** Whether the user allows agents to lock apps. */
  readonly enabled: boolean
  /** Whether the app may draw over other apps. It can't block them without this. */
  readonly overlay: boolean
  /**
   * Permissions to find out which app is open. One of them is enough. `accessibility` is exact, while `usageAccess`
   * misses some apps on some phones.
   */
  readonly accessibility: boolean
  readonly usageAccess: boolean
  readonly lockCount: number
  /** In lower case, or empty if the host doesn't tell. */
  readonly manufacturer: string
  readonly hasAutoStartSettings: boolean
}

export interface AppLockEntry {
  readonly packageName: string
  readonly appName: string
  readonly agentId: string
  readonly agentName: string
  readonly agentAvatar: string | undefined
}

export interface InstalledApp {
  readonly packageName: string
  readonly appName: string
}

export function readAppLockStatus(answer: unknown): AppLockStatus {
  const fields = asJsonObject(answer) ?? {}
  return {
    enabled: fields.enabled === true,
    overlay: fields.overlay === true,
    accessibility: fields.accessibility === true,
    usageAccess: fields.usageAccess === true,
    lockCount: Number.isInteger(fields.lockCount) ? (fields.lockCount as number) : 0,
    manufacturer: readRawText(fields.manufacturer),
    hasAutoStartSettings: fields.hasAutoStartSettings === true,
  }
}

/** Whether the app has the permissions that it needs to block other apps. */
export const isAppLockReady = ({ overlay, accessibility, usageAccess }: AppLockStatus): boolean =>
  overlay && (accessibility || usageAccess)

const readEach = <T>(answer: unknown, read: (fields: JsonObject) => T | undefined): T[] =>
  Array.isArray(answer) ? answer.flatMap((item) => read(asJsonObject(item) ?? {}) ?? []) : []

/** Returns undefined without a package name, because the app can't be locked or unlocked then. */
function readInstalledApp(fields: JsonObject): InstalledApp | undefined {
  const packageName = readRawText(fields.package)
  return packageName ? { packageName, appName: readRawText(fields.appName, packageName) } : undefined
}

export const readInstalledApps = (answer: unknown): InstalledApp[] => readEach(answer, readInstalledApp)

export const readAppLocks = (answer: unknown): AppLockEntry[] =>
  readEach(answer, (fields) => {
    const app = readInstalledApp(fields)
    return (
      app && {
        ...app,
        agentId: readRawText(fields.agentId),
        agentName: readRawText(fields.agentName, 'ta'),
        agentAvatar: readRawText(fields.agentAvatar) || undefined,
      }
    )
  })

function readContent(content: string): JsonObject {
  try {
    return asJsonObject(parseJson(content)) ?? {}
  } catch {
    return {}
  }
}

/** The name of the app in an "APP_LOCK" message, as the agent has written it. Undefined if there is none. */
export const parseLockTarget = (content: string): string | undefined =>
  readRawText(readContent(content).appName).trim() || undefined

/** The result of an "APP_LOCK" message. Browsers can't lock other apps. */
export const describeLock = (appName: string): string =>
  hasHost() ? `「${appName}」被锁上了` : `想锁「${appName}」，没锁上`

/** The app in an "APP_UNLOCK" message. */
export const parseUnlockTarget = (content: string): InstalledApp | undefined => readInstalledApp(readContent(content))
