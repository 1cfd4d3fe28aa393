import { apiGet, apiPost, loggingCall, raisingCall } from '@/core/api'
import { asJsonObject, readObjectList, readText, readTime } from '@/core/json'
import { readStoreProduct, readStoreWallet, type StoreProduct, type StoreWallet } from './records'

export const fetchStoreProducts = async (): Promise<StoreProduct[]> =>
  readObjectList(await raisingCall('商品加载失败，请稍后重试', apiGet('/store/products')), readStoreProduct)

export const fetchStoreWallet = async (): Promise<StoreWallet> =>
  readStoreWallet(await raisingCall('余额加载失败，请稍后重试', apiGet('/store/wallet')))

interface Purchase {
  readonly productId: string
  /** The agent that a heat card is for. */
  readonly targetAgentId?: string
  readonly requestId: string
}

/** Returns the new wallet and product, if the service sends them. */
export async function purchaseProduct({
  targetAgentId,
  ...purchase
}: Purchase): Promise<{ wallet: StoreWallet | undefined; product: StoreProduct | undefined }> {
  const call = apiPost('/store/purchase', { body: { ...purchase, targetModelId: targetAgentId } })
  const data = asJsonObject(await raisingCall('购买失败，请稍后重试', call))
  const [wallet, product] = [asJsonObject(data?.wallet), asJsonObject(data?.product)]
  return { wallet: wallet && readStoreWallet(wallet), product: product && readStoreProduct(product) }
}

/** Until when each agent is heated, by agent id. If the service refuses, no agent is marked. */
export async function fetchHeatBoosts(): Promise<ReadonlyMap<string, Date>> {
  const boosts = readObjectList(await loggingCall(apiGet('/store/heat-boosts')), (item) => {
    return [readText(item.model_id), readTime(item.end_at)] as const
  })
  return new Map(boosts.flatMap(([id, end]) => (end ? [[id, end] as const] : [])))
}
