import { apiGet, apiPost, raisingCall } from '@/core/api'
import { asJsonObject, readBool } from '@/core/json'

/** Exchanges copper coins for the same amount of energy. Repeats with the same request id are only paid once. */
export async function buyEnergy(amount: number, requestId: string): Promise<void> {
  await raisingCall('兑换失败', apiPost('/user/buyEnergy', { query: { number: amount, requestId } }))
}

/** Returns whether the exchange was carried out. The timeout is short because the user is waiting. */
export async function fetchExchangeStatus(requestId: string): Promise<boolean> {
  const call = apiGet('/user/buyEnergy/status', { query: { requestId }, options: { receiveTimeout: 10_000 } })
  return readBool(asJsonObject(await raisingCall('兑换状态查询失败', call))?.completed)
}
