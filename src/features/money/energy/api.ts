import { apiGet, apiPost, raisingCall } from '@/core/api'
import { asJsonObject, readBool } from '@/core/json'

/** One copper coin for one energy. With the same request id it is the same exchange, however often it is sent. */
export async function buyEnergy(amount: number, requestId: string): Promise<void> {
  await raisingCall('兑换失败', apiPost('/user/buyEnergy', { query: { number: amount, requestId } }))
}

/** Whether the exchange was carried out. People wait for it, so it isn't given much time. */
export async function fetchExchangeStatus(requestId: string): Promise<boolean> {
  const call = apiGet('/user/buyEnergy/status', { query: { requestId }, options: { receiveTimeout: 10_000 } })
  return readBool(asJsonObject(await raisingCall('兑换状态查询失败', call))?.completed)
}
