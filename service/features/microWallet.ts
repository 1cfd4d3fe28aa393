import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../server'
import { describeMicroWallet, pastOfVirtualCoins } from '../shared/describeMicroWallet'
import type { Person } from '../world/records'

/** What the reasons in a purse are called in the wallet; the first that fits. */
const LEDGER_TYPES: readonly (readonly [word: RegExp, type: string])[] = [
  [/退回/, 'USER_TRANSFER_REFUND'],
  [/收到.*转账/, 'AGENT_TRANSFER'],
  [/转账/, 'USER_TRANSFER'],
  [/售出/, 'STORE_SALE'],
  [/购买/, 'STORE_PURCHASE'],
]

const DAY = 86_400_000

/** Virtual coins, the money of the phone's apps. */
export default function addMicroWallet({ get, now }: Service) {
  const startedAt = now()

  /** Newest first. */
  function linesOf(user: Person) {
    const own = user.purse.ledger('virtual')
    let balance = own.reduce((sum, { change }) => sum - change, user.purse.virtual)
    const past = pastOfVirtualCoins(user).map(([daysAgo, change, reason], place) => {
      const line = { id: `past-${place}`, change, balance, reason, at: startedAt - daysAgo * DAY }
      balance -= change
      return line
    })
    return [...own, ...past]
  }

  const query = { cursor: 'text?', limit: 'int?' } as const
  get('/deziv/micro-store/wallet', { query }, ({ user, query: { cursor, limit = 20 } }) => {
    const all = linesOf(user)
    const lines = all.slice(cursor ? all.findIndex(({ id }) => String(id) === cursor) + 1 : 0)
    const shown = lines.slice(0, limit)
    const hasMore = lines.length > limit
    return {
      wallet: describeMicroWallet(user),
      ledger: shown.map(({ id, change, balance, reason, at }) => ({
        id: String(id),
        changeAmount: change,
        balanceAfter: balance,
        direction: change > 0 ? 'IN' : 'OUT',
        businessType: LEDGER_TYPES.find(([word]) => word.test(reason))?.[1] ?? '',
        description: reason,
        createTime: writeChinaTime(at),
      })),
      nextCursor: hasMore ? String(shown.at(-1)?.id) : null,
      hasMore,
    }
  })
}
