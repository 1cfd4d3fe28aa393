import { apiGet, apiPost, askObject, encodePathSegment, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import {
  type GiftEvent,
  type GiftItem,
  type GiftSendResult,
  readGiftEvent,
  readGiftItem,
  readGiftSendResult,
} from './records'

export async function fetchGiftCatalogue(): Promise<GiftItem[]> {
  return readObjectList(await raisingCall('礼物目录加载失败', apiGet('/ai/gifts/catalog')), readGiftItem)
}

/** The latest gifts to an agent, from all users. */
export async function fetchGiftFeed(agentId: string): Promise<GiftEvent[]> {
  const call = apiGet(`/ai/gifts/feed/${encodePathSegment(agentId)}`, { query: { limit: 24 } })
  return readObjectList(await raisingCall('赠礼动态加载失败', call), readGiftEvent)
}

export interface CoinGift {
  readonly requestId: string
  readonly agentId: string
  readonly giftCode: string
  /** Empty when the user wrote nothing. */
  readonly message: string
}

/** The service only answers when the agent has written its thanks. */
const PATIENCE_MS = 240_000

/** Pays in copper coins. Requests with the same id are only paid once. */
export async function sendCoinGift({ agentId, ...gift }: CoinGift): Promise<GiftSendResult> {
  const call = apiPost('/ai/gifts/send/coin', {
    body: { ...gift, modelId: agentId, paymentCurrency: 'COIN' },
    options: { receiveTimeout: PATIENCE_MS },
  })
  return readGiftSendResult(await askObject('礼物没有送出，请稍后再试', call))
}
