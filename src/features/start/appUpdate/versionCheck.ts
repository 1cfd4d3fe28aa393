import { ApiException } from '@/core/api'
import { appVersion, isVersionBelow } from '@/core/appVersion'
import { isAbsent, type JsonObject, textOf } from '@/core/json'
import { hasHost } from '@/platform/host'
import { askServedBuild } from '@/platform/servedBuild'
import { fetchVersion } from './api'

/** The newest version, as the service describes it. */
export interface UpdateInfo {
  readonly hasUpdate: boolean
  readonly newVersion: string
  readonly apkUrl: string
  readonly description: string
  /** The app can't be used without it. */
  readonly mustUpdate: boolean
  readonly apkMd5: string
}

/** What is neither true nor false says nothing about an update: the check then fails. */
function readPlainBool(value: unknown, absent: boolean): boolean {
  if (isAbsent(value)) return absent
  if (typeof value !== 'boolean') throw new ApiException('版本信息格式错误')
  return value
}

export function parseUpdateInfo(object: JsonObject): UpdateInfo {
  return {
    hasUpdate: readPlainBool(object.has_update, true),
    newVersion: textOf(object.new_version),
    apkUrl: textOf(object.apk_url).trim(),
    description: textOf(object.desc),
    mustUpdate: readPlainBool(object.has_must, false),
    apkMd5: textOf(object.apk_md5),
  }
}

export interface VersionCheckResult {
  readonly installedVersion: string
  readonly update: UpdateInfo | undefined
}

/** In a browser the app comes from the server: a newer version is there to be had when that has another build. */
const isWithinReach = async () => hasHost() || (await askServedBuild()) === 'other'

/** For who asks by hand: any newer version counts, also one that isn't offered to everybody yet. */
export async function checkAppVersion(installedVersion = appVersion): Promise<VersionCheckResult> {
  const info = parseUpdateInfo(await fetchVersion())
  const isNewer = isVersionBelow(installedVersion, info.newVersion) && (await isWithinReach())
  return { installedVersion, update: isNewer ? info : undefined }
}

/** For the check at start: an update that the service wants to be offered. */
export async function checkForUpdate(installed = appVersion): Promise<UpdateInfo | undefined> {
  const { update } = await checkAppVersion(installed)
  return update?.hasUpdate ? update : undefined
}
