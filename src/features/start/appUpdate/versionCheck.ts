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
  /** The app can't be used without this update. */
  readonly mustUpdate: boolean
  readonly apkMd5: string
}

/** Throws if the value isn't a boolean, so that the check fails instead of guessing. */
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

/** In a browser, an update is only available if the server has another build. */
const isWithinReach = async () => hasHost() || (await askServedBuild()) === 'other'

/** For a check by hand. Also finds a newer version that isn't offered to everybody yet. */
export async function checkAppVersion(installedVersion = appVersion): Promise<VersionCheckResult> {
  const info = parseUpdateInfo(await fetchVersion())
  const isNewer = isVersionBelow(installedVersion, info.newVersion) && (await isWithinReach())
  return { installedVersion, update: isNewer ? info : undefined }
}

/** For the check at start. Only finds updates that the service offers to everybody. */
export async function checkForUpdate(installed = appVersion): Promise<UpdateInfo | undefined> {
  const { update } = await checkAppVersion(installed)
  return update?.hasUpdate ? update : undefined
}
