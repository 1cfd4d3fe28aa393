import type { Person } from '../world/records'

/** Somebody's virtual coins. What was there before the first line was earned, too. */
export function describeMicroWallet({ purse }: Person) {
  const totalSpent = purse.bill('virtual').reduce((sum, { change }) => sum + Math.max(0, -change), 0)
  return { coinBalance: purse.virtual, totalEarned: purse.virtual + totalSpent, totalSpent }
}
