/*
 * Turns a purse's ledger into pages of a bill, with a type guessed from the words of each reason.
 * For one account, energy bills continue into an invented past, computed backwards so that its
 * balances meet the real lines.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../server'
import type { Person } from '../world/records'

/** What the reasons in a purse are called in a bill; the first that fits. */
const TYPES: readonly (readonly [word: RegExp, type: string])[] = [
  [/签到/, 'DAILY_SIGN'],
  [/兑换/, 'ENERGY_EXCHANGE'],
  [/充值/, 'COPPER_RECHARGE'],
  [/礼物/, 'GIFT_COIN'],
  [/购买|商店/, 'STORE_PURCHASE'],
  [/灵感|重说/, 'CHAT_GENERATION'],
  [/故事|剧情/, 'STORY_TURN_RESERVE'],
  [/图|形象/, 'IMAGE_TASK_RESERVE'],
  [/微聊|短信|群聊/, 'SIM_CHAT'],
  [/聊天|回复/, 'CHAT_REPLY'],
]
/**
 * The order decides: 群聊回复 fits two patterns and becomes SIM_CHAT, because that one stands before
 * CHAT_REPLY.
 */
const typeOf = (reason: string) => TYPES.find(([word]) => word.test(reason))?.[1] ?? ''

const HOUR = 3_600_000
const PAST = 45

interface Line {
  id: string
  change: number
  balance: number
  reason: string
  at: number
}

/** The purse's own lines, and for one person a past that leads to what it held at first. */
export default function addBills({ get, now }: Service) {
  const startedAt = now()
  const pastOf = (user: Person, first: number): Line[] => {
    let balance = first
    return Array.from({ length: user.phone === '13800000001' ? PAST : 0 }, (_, index) => {
      const isGain = index % 9 === 4
      const line: Line = {
        id: `past-${index}`,
        change: isGain ? 40 : -2,
        balance,
        reason: isGain ? '每日签到' : '智能体回复',
        at: startedAt - (index + 1) * 3 * HOUR,
      }
      // Lines run from new to old, so taking off a change gives the balance of the next older
      // line. From 100, a change of -2 leads to 102; a gain of 40 that ends at 108 leads to 68.
      balance -= line.change
      return line
    })
  }

  const query = { assetType: 'text', cursor: 'text?', limit: 'int' } as const
  get('/user/asset-ledger', { query }, ({ user, query: { assetType, cursor = '0', limit } }) => {
    const asset = assetType === 'COPPER' ? 'copper' : 'energy'
    // The prefix keeps the ids of both assets and of the past apart.
    const own = user.purse.ledger(asset).map((line): Line => ({ ...line, id: `${asset}-${line.id}` }))
    // Undoes all changes to find the opening balance: 90 now after a single -10 means 100 at
    // first.
    const first = own.reduce((balance, { change }) => balance - change, user.purse[asset])
    const lines = asset === 'energy' ? [...own, ...pastOf(user, first)] : own
    // The cursor is an offset. With 45 lines and a limit of 20, the cursors are 0, 20 and 40, and
    // then null.
    const from = Number(cursor)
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
