import { ApiException, apiPost, raisingCall } from '@/core/api'
import { asJsonObject, type JsonObject } from '@/core/json'

/** For `parseUpdateInfo`. */
export async function fetchVersion(): Promise<JsonObject> {
  const data = asJsonObject(await raisingCall('检查更新失败', apiPost('/user/getVersion')))
  if (!data) throw new ApiException('检查更新失败')
  return data
}
