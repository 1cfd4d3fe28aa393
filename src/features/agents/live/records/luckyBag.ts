import { asJsonObject, type JsonObject, readInt, readObjectList, readText } from '@/core/json'
import { readViewer, type Viewer } from './viewer'

/** What viewers must have done to take part. */
export const BAG_CONDITIONS = [
  { value: 'ANY', label: '点击即领', icon: 'touch_app' },
  { value: 'DANMU', label: '发过弹幕', icon: 'chat_bubble' },
  { value: 'FOLLOW', label: '关注作者', icon: 'favorite' },
  { value: 'COMMAND', label: '输入口令', icon: 'key' },
] as const

export type BagCondition = (typeof BAG_CONDITIONS)[number]['value']

/** Copper coins that are drawn among the viewers who joined. */
export interface LuckyBag {
  readonly id: string
  readonly coins: number
  readonly places: number
  readonly joinedCount: number
  readonly condition: BagCondition
  /** A text by the sender; may be empty. */
  readonly conditionText: string
  readonly needsCommand: boolean
  /** False if the room's author has sent it. */
  readonly isFromStreamer: boolean
  readonly secondsLeft: number
}

const MOST_PLACES = 2 ** 20

/** Returns undefined if there is no bag. The service then sends an empty record. */
export function readLuckyBag(value: unknown): LuckyBag | undefined {
  const data = asJsonObject(value)
  const id = readText(data?.id)
  if (!data || !id) return undefined
  return {
    id,
    coins: readInt(data.total_coins),
    places: Math.min(Math.max(readInt(data.winners_count), 1), MOST_PLACES),
    joinedCount: readInt(data.joined_count),
    condition: BAG_CONDITIONS.find((known) => known.value === data.condition_type)?.value ?? 'ANY',
    conditionText: readText(data.condition_text),
    needsCommand: data.command_required === true,
    isFromStreamer: data.source === 'AI',
    secondsLeft: readInt(data.seconds_left),
  }
}

/** The result of a draw. */
export interface BagDraw {
  readonly bagId: string
  readonly winners: readonly (Viewer & { coins: number })[]
  /** Nobody took part, so the coins went back to the pool. */
  readonly isRefunded: boolean
  readonly coins: number
  /** The coins that each winner gets. */
  readonly share: number
}

export const readBagDraw = (data: JsonObject): BagDraw => ({
  bagId: readText(data.bag_id),
  winners: readObjectList(data.winners, (item) => ({ ...readViewer(item, 'list', ''), coins: readInt(item.coins) })),
  isRefunded: data.refunded === true,
  coins: readInt(data.total_coins),
  share: readInt(data.share),
})

export const bagOpenText = ({ isFromStreamer, coins, conditionText }: LuckyBag): string =>
  `🧧 ${isFromStreamer ? '主播' : '作者'}发了一个 ${coins} 铜币的福袋，${conditionText || '点右侧福袋参与'}`

const NAMED_WINNERS = 3

/** Returns a text such as "A、B、C 等 5 位观众". It ends with a space if all winners are named. */
export function winnerNamesText(winners: BagDraw['winners']): string {
  const names = winners.slice(0, NAMED_WINNERS).flatMap(({ name }) => name || [])
  if (names.length === 0) return `${winners.length} 位观众`
  return names.join('、') + (names.length < winners.length ? ` 等 ${winners.length} 位观众` : ' ')
}

export const bagDrawText = ({ isRefunded, coins, share, winners }: BagDraw): string =>
  isRefunded
    ? `🧧 福袋没人参与，${coins} 铜币退回了福袋池`
    : `🧧 福袋开奖：${winnerNamesText(winners)}${winners.length > 1 ? '各得' : '得到'} ${share} 铜币`
