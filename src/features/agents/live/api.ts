import { apiGet, apiPost, askObject, encodePathSegment, raisingCall } from '@/core/api'
import { type JsonObject, readInt, readOptionalCutInt, readOptionalInt } from '@/core/json'
import { type BagCondition, type LuckyBag, readLuckyBag } from './records/luckyBag'
import { type LiveMessage, readLiveMessage } from './records/messages'
import { type LiveEntry, type LiveRoomInfo, readLiveEntry, readLiveRoom } from './records/room'
import { type Audience, type Giver, readAudience, readGivers } from './records/viewer'

const pathTo = (roomId: string, rest: string) => `/live-room/${encodePathSegment(roomId)}/${rest}`

const CARD_PATIENCE_MS = 6000
/** The user only sees a spinner meanwhile. */
const ENTRY_PATIENCE_MS = 10_000

/** Returns what everybody can know about a room without entering it. */
export async function fetchRoomCard(roomId: string): Promise<LiveRoomInfo> {
  const options = { receiveTimeout: CARD_PATIENCE_MS }
  const call = apiGet(`/live-card/${encodePathSegment(roomId)}`, { options })
  return readLiveRoom(await askObject('直播卡加载失败', call))
}

export async function enterRoom(roomId: string, anonymous: boolean): Promise<LiveEntry> {
  const options = { receiveTimeout: ENTRY_PATIENCE_MS }
  const call = apiPost(pathTo(roomId, 'enter'), { query: { anonymous }, body: { anonymous }, options })
  return readLiveEntry(await askObject('进直播间失败', call))
}

/** Has a short timeout, because users who want to enter again must wait for it. */
export const leaveRoom = (roomId: string): Promise<unknown> =>
  raisingCall('离开直播间失败', apiPost(pathTo(roomId, 'leave'), { body: {}, options: { receiveTimeout: 5000 } }))

export async function sendBarrage(roomId: string, content: string, requestId: string): Promise<LiveMessage> {
  const body = { content, request_id: requestId }
  return readLiveMessage(await askObject('弹幕发送失败', apiPost(pathTo(roomId, 'barrage'), { body })))
}

/** Returns the number of all likes in the room, if the service says it. */
export async function sendLikes(roomId: string, count: number): Promise<number | undefined> {
  return readOptionalCutInt((await askObject('点赞失败', apiPost(pathTo(roomId, 'like'), { body: { count } }))).total)
}

/** Asks the streamer to continue. */
export const urgeStreamer = (roomId: string): Promise<unknown> =>
  raisingCall('催场失败', apiPost(pathTo(roomId, 'tick'), { body: {} }))

/** The most generous viewer comes first. */
export const fetchGivers = async (roomId: string, limit: number): Promise<Giver[]> =>
  readGivers(await raisingCall('贡献榜加载失败', apiGet(pathTo(roomId, 'ranking'), { query: { limit } })))

export const fetchAudience = async (roomId: string): Promise<Audience> =>
  readAudience(await askObject('在线观众加载失败', apiGet(pathTo(roomId, 'viewers'), { query: { limit: 100 } })))

export interface LiveGiftOrder {
  readonly roomId: string
  readonly giftCode: string
  readonly count: number
}

/** Returns the copper coins that are left. The service charges only once for each request id. */
export async function sendLiveGift(order: LiveGiftOrder, requestId: string): Promise<number | undefined> {
  const body = { gift_code: order.giftCode, count: order.count, request_id: requestId }
  return readOptionalInt((await askObject('送礼失败', apiPost(pathTo(order.roomId, 'gift'), { body }))).remaining_coins)
}

/** The bag that viewers can join now, if there is one. */
export const fetchActiveBag = async (roomId: string): Promise<LuckyBag | undefined> =>
  readLuckyBag(await raisingCall('福袋加载失败', apiGet(pathTo(roomId, 'lucky-bag/active'))))

/** Returns how many viewers have joined. */
export async function joinLuckyBag(roomId: string, bagId: string, command: string | undefined): Promise<number> {
  const body = command === undefined ? {} : { command }
  const call = apiPost(pathTo(roomId, `lucky-bag/${encodePathSegment(bagId)}/join`), { body })
  return readInt((await askObject('参与福袋失败', call)).count)
}

export interface BagOrder {
  readonly coins: number
  readonly places: number
  readonly condition: BagCondition
  /** Only for the condition "COMMAND". */
  readonly command?: string
  readonly seconds: number
}

export async function sendLuckyBag(roomId: string, order: BagOrder): Promise<LuckyBag | undefined> {
  const { coins, places: winners, condition: condition_type, command, seconds: duration_sec } = order
  const body = { coins, winners, condition_type, command, duration_sec }
  return readLuckyBag(await askObject('发福袋失败', apiPost(pathTo(roomId, 'lucky-bag/send'), { body })))
}

export interface FilledPool {
  readonly pool: number
  readonly remainingCoins: number | undefined
}

/** Moves copper coins from the user to the pool. The service charges only once for each request id. */
export async function fillBagPool(roomId: string, coins: number, requestId: string): Promise<FilledPool> {
  const path = `/live-card/${encodePathSegment(roomId)}/lucky-bag-pool/recharge`
  const body = { coins, request_id: requestId }
  const data: JsonObject = await askObject('充值福袋池失败', apiPost(path, { body }))
  return { pool: readInt(data.pool_balance), remainingCoins: readOptionalInt(data.remaining_coins) }
}
