import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../server'
import { describeMicroWallet } from '../shared/describeMicroWallet'

/** What the reasons in a purse are called in the wallet; the first that fits. */
const LEDGER_TYPES: readonly (readonly [word: RegExp, type: string])[] = [
  [/退回/, 'USER_TRANSFER_REFUND'],
  [/收到.*转账/, 'AGENT_TRANSFER'],
  [/转账/, 'USER_TRANSFER'],
  [/售出/, 'STORE_SALE'],
  [/购买/, 'STORE_PURCHASE'],
]

const DAY = 86_400_000

/** Days ago, change and reason: what friends and 晚风有信 gave each other. */
const TRANSFERS = [
  [3, 520, '收到沈砚的转账'],
  [5, -20, '转账给季老师'],
  [8, 66, '收到林惊蛰的转账'],
  [14, 888, '收到沈砚的转账'],
  [33, 24, '收到便利店小满的转账'],
  [40, 520, '收到沈砚的转账'],
] as const

/** Virtual coins, the money of the phone's apps. */
export default function addMicroWallet({ get, state, now }: Service) {
  for (const [daysAgo, change, reason] of TRANSFERS)
    state.people.get('20001')?.purse.remember('virtual', change, reason, now() - daysAgo * DAY)

  const query = { cursor: 'text?', limit: 'int?' } as const
  get('/deziv/micro-store/wallet', { query }, ({ user, query: { cursor, limit = 20 } }) => {
    const all = user.purse.bill('virtual')
    const lines = all.slice(cursor ? all.findIndex(({ id }) => id === cursor) + 1 : 0)
    const shown = lines.slice(0, limit)
    const hasMore = lines.length > limit
    return {
      wallet: describeMicroWallet(user),
      ledger: shown.map(({ id, change, balance, reason, at }) => ({
        id,
        changeAmount: change,
        balanceAfter: balance,
        direction: change > 0 ? 'IN' : 'OUT',
        businessType: LEDGER_TYPES.find(([word]) => word.test(reason))?.[1] ?? '',
        description: reason,
        createTime: writeChinaTime(at),
      })),
      nextCursor: hasMore ? shown.at(-1)?.id : null,
      hasMore,
    }
  })
}
