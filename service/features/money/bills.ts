/*
 * Pages through a user's energy or copper bill and derives a type for each line from key words in
 * its Chinese reason. The cursor is an offset into the bill, written as text, and not the id of a
 * line.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'

/** The types of payments in a bill, by their reasons. The first match counts. */
const TYPES: readonly (readonly [word: RegExp, type: string])[] = [
  [/签到/, 'DAILY_SIGN'],
  [/兑换/, 'ENERGY_EXCHANGE'],
  [/充值/, 'COPPER_RECHARGE'],
  [/礼物|送礼/, 'GIFT_COIN'],
  [/见面礼/, 'GIFT_ENERGY'],
  [/购买|商店/, 'STORE_PURCHASE'],
  [/灵感|重说/, 'CHAT_GENERATION'],
  [/故事|剧情/, 'STORY_TURN_RESERVE'],
  [/图|形象/, 'IMAGE_TASK_RESERVE'],
  [/微聊|短信|群聊/, 'SIM_CHAT'],
  [/聊天|回复/, 'CHAT_REPLY'],
]
/**
 * '充值（首充双倍）' gives COPPER_RECHARGE; a reason without a known word gives an empty type.
 */
const typeOf = (reason: string) => TYPES.find(([word]) => word.test(reason))?.[1] ?? ''

/** The user's payments in energy and copper coins. */
export default function addBills({ get }: Service) {
  const query = { assetType: 'text', cursor: 'text?', limit: 'int' } as const
  get('/user/asset-ledger', { query }, ({ user, query: { assetType, cursor = '0', limit } }) => {
    // Anything but COPPER is read as energy, while the answer repeats the `assetType` that was
    // asked for.
    const asset = assetType === 'COPPER' ? 'copper' : 'energy'
    const lines = user.purse.bill(asset)
    const from = Number(cursor)
    // With 45 lines, offset 20 and limit 20, 45 > 40 holds and the next cursor is '40'. At offset
    // 40 it no longer holds and the cursor is null.
    const hasMore = lines.length > from + limit
    return {
      assetType,
      currentBalance: user.purse[asset],
      items: lines.slice(from, from + limit).map(({ id, change, balance, reason, at }) => ({
        id,
        changeAmount: change,
        balanceAfter: balance,
        businessType: typeOf(reason),
        description: reason,
        createTime: writeChinaTime(at),
      })),
      nextCursor: hasMore ? String(from + limit) : null,
      hasMore,
    }
  })
}
