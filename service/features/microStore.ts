import type { Service } from '../server'
import type { Person } from '../world/records'

/** What the reasons in a purse are called in the wallet; the first that fits. */
const LEDGER_TYPES: readonly (readonly [word: RegExp, type: string])[] = [
  [/退回/, 'USER_TRANSFER_REFUND'],
  [/收到.*转账/, 'AGENT_TRANSFER'],
  [/转账/, 'USER_TRANSFER'],
  [/售出/, 'STORE_SALE'],
  [/购买/, 'STORE_PURCHASE'],
]

/** The shop inside the phone and its wallet: goods for virtual coins. */
export default function addMicroStore({ get }: Service) {
  const describeWallet = ({ purse }: Person) => {
    const changes = purse.ledger('virtual').map(({ change }) => change)
    const spent = -changes.filter((change) => change < 0).reduce((sum, change) => sum + change, 0)
    // what was there before the first line was earned, too
    return { coinBalance: purse.virtual, totalEarned: purse.virtual + spent, totalSpent: spent }
  }

  const query = { cursor: 'text?', limit: 'int?' } as const
  get('/deziv/micro-store/wallet', { query }, ({ user, query: { cursor, limit = 20 } }) => {
    const lines = user.purse.ledger('virtual').filter(({ id }) => !cursor || id < Number(cursor))
    const shown = lines.slice(0, limit)
    const hasMore = lines.length > limit
    return {
      wallet: describeWallet(user),
      ledger: shown.map(({ id, change, balance, reason, at }) => ({
        id: String(id),
        changeAmount: change,
        balanceAfter: balance,
        direction: change > 0 ? 'IN' : 'OUT',
        businessType: LEDGER_TYPES.find(([word]) => word.test(reason))?.[1] ?? '',
        description: reason,
        createTime: new Date(at).toISOString(),
      })),
      nextCursor: hasMore ? String(shown.at(-1)?.id) : null,
      hasMore,
    }
  })
}
