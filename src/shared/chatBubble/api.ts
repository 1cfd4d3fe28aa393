import { ApiException, apiGet, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type BubbleCatalogue, readBubbleCatalogue } from './bubbles'

const FAILED = '聊天气泡暂时无法打开'

export async function fetchBubbleCatalogue(): Promise<BubbleCatalogue> {
  const data = asJsonObject(await raisingCall(FAILED, apiGet('/chat-bubbles')))
  if (!data) throw new ApiException(FAILED)
  return readBubbleCatalogue(data)
}
