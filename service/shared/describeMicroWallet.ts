import type { Person } from '../world/records'

/** Days ago, change and reason: what 晚风有信 did with virtual coins before, newest first. */
const PAST: readonly (readonly [daysAgo: number, change: number, reason: string])[] = [
  [2, -88, '购买「双人围巾」'],
  [3, 520, '收到沈砚的转账'],
  [5, -20, '转账给季明川'],
  [9, -22, '购买「案情笔记本」'],
  [10, 66, '收到林惊蛰的转账'],
  [14, 1344, '收到季明川的转账'],
]

export const pastOfVirtualCoins = ({ phone }: Person) => (phone === '13800000001' ? PAST : [])

/** Somebody's virtual coins. What was there before the first line was earned, too. */
export function describeMicroWallet(person: Person) {
  const { purse } = person
  const changes = [
    ...purse.ledger('virtual').map(({ change }) => change),
    ...pastOfVirtualCoins(person).map(([, change]) => change),
  ]
  const totalSpent = changes.reduce((sum, change) => sum + Math.max(0, -change), 0)
  return { coinBalance: purse.virtual, totalEarned: purse.virtual + totalSpent, totalSpent }
}
