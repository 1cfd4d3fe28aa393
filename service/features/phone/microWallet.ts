/*
 * Seeds the coin purse of user `20001` with past transfers, then serves the wallet and its ledger
 * in pages. While the routes are being added, each transfer to or from a known friend goes to the
 * purse, to the remembered deeds and to the chat, with the same creation time. The route later
 * reads the purse's bill and derives each entry's type from its reason text, so the wording of the
 * reasons and the patterns in `LEDGER_TYPES` have to agree.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import { rememberCoins } from '../../shared/deeds'
import { describeMicroWallet, RETURNED } from '../../shared/phone/describeMicroWallet'
import { transferCard } from '../../world/coinTransfers'
import { daysBefore } from '../../world/daysBefore'

/** The types of payments in the wallet, by their reasons. The first match counts. */
const LEDGER_TYPES: readonly (readonly [word: RegExp, type: string])[] = [
  [RETURNED, 'USER_TRANSFER_REFUND'],
  [/收到.*转账/, 'AGENT_TRANSFER'],
  [/转账/, 'USER_TRANSFER'],
  [/售出/, 'STORE_SALE'],
  [/购买/, 'STORE_PURCHASE'],
]

/** Earlier transfers between 晚风有信 and her friends: days ago, change, friend and message. */
const TRANSFERS = [
  [40, 520, '沈砚', '第一天。记着就好。'],
  [33, 24, '小满', '会员日多收的，退给你！'],
  [14, 888, '沈砚', '看中的那套书，买吧。'],
  [8, 66, '林惊蛰', '线索费。'],
  [5, -20, '季明川', '请你喝咖啡'],
  [3, 520, '沈砚', '降温了，添件厚的。'],
] as const

/** Virtual coins, the currency of the simulated phone. */
export default function addMicroWallet({ get, state, now }: Service) {
  const user = state.people.get('20001')
  // Without this user the loop runs over an empty list. Names that aren't among the user's friends
  // are skipped.
  for (const [daysAgo, change, name, words] of user ? TRANSFERS : []) {
    const friend = state.phone.friendsOf('20001').find(({ agent }) => agent.name === name)
    if (!friend) continue
    const createdAt = daysBefore(now(), daysAgo, words)
    const called = state.phone.nameFor('20001', friend.agent)
    user?.purse.remember('virtual', change, change > 0 ? `收到${called}的转账` : `转账给${called}`, createdAt)
    // the transfers must also appear in the chat
    const card = transferCard(state.nextId(), change > 0 ? 'AGENT' : 'USER', Math.abs(change), words)
    const from = change > 0 ? friend.agent.id : '20001'
    Object.assign(card, { transferStatus: 'ACCEPTED', endedAt: createdAt + 60_000 })
    rememberCoins(state, friend, Math.abs(change), createdAt, change > 0 ? 'present' : 'gift')
    state.phone.saidBefore(friend, { from, text: words, createdAt, card })
  }

  const query = { cursor: 'text?', limit: 'int?' } as const
  get('/deziv/micro-store/wallet', { query }, ({ user, query: { cursor, limit = 20 } }) => {
    const all = user.purse.bill('virtual')
    // The cursor is the id of the last entry already shown, so the page starts one after it. An
    // unknown id gives -1 + 1 = 0, which is the first page again.
    const lines = all.slice(cursor ? all.findIndex(({ id }) => id === cursor) + 1 : 0)
    const shown = lines.slice(0, limit)
    // With 25 entries left and a limit of 20, the 20th entry's id becomes the next cursor.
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
