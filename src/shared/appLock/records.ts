import { asJsonObject, type JsonObject, parseJson, readRawText } from '@/core/json'
import { hasHost } from '@/platform/host'

export interface AppLockStatus {
  /** The user lets agents lock apps. */
  readonly enabled: boolean
  /** May draw over other apps, without which nothing can be held back. */
  readonly overlay: boolean
  /** Two ways to know which app is in front: the first is exact, the second misses some apps on some phones. */
  readonly accessibility: boolean
  readonly usageAccess: boolean
  readonly lockCount: number
  /** In lower case; empty where the host doesn't tell. */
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

/** Whether a lock would hold. */
export const isAppLockReady = ({ overlay, accessibility, usageAccess }: AppLockStatus): boolean =>
  overlay && (accessibility || usageAccess)

const readEach = <T>(answer: unknown, read: (fields: JsonObject) => T | undefined): T[] =>
  Array.isArray(answer) ? answer.flatMap((item) => read(asJsonObject(item) ?? {}) ?? []) : []

/** An app without a package can be neither locked nor freed. */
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

/** The app that an "APP_LOCK" message names, in the agent's own words; nothing when it names none. */
export const parseLockTarget = (content: string): string | undefined =>
  readRawText(readContent(content).appName).trim() || undefined

/** What came of such a message: a browser can lock no other app. */
export const describeLock = (appName: string): string =>
  hasHost() ? `「${appName}」被锁上了` : `想锁「${appName}」，没锁上`

/** The app that an "APP_UNLOCK" message frees. */
export const parseUnlockTarget = (content: string): InstalledApp | undefined => readInstalledApp(readContent(content))
