import { apiPost, askObject } from '@/core/api'
import type { JsonObject } from '@/core/json'

/** The answer is read by `parseUpdateInfo`. */
export const fetchVersion = (): Promise<JsonObject> => askObject('检查更新失败', apiPost('/user/getVersion'))
