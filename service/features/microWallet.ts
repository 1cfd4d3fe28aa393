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

/** Virtual coins, the money of the phone's apps. */
export default function addMicroWallet({ get }: Service) {
  const query = { cursor: 'text?', limit: 'int?' } as const
  get('/deziv/micro-store/wallet', { query }, ({ user, query: { cursor, limit = 20 } }) => {
    const lines = user.purse.ledger('virtual').filter(({ id }) => !cursor || id < Number(cursor))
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
        createTime: new Date(at).toISOString(),
      })),
      nextCursor: hasMore ? String(shown.at(-1)?.id) : null,
      hasMore,
    }
  })
}
