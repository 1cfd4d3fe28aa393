import type { Person } from '../../world/records'

/** How a purse calls what a friend didn't take: it was neither spent nor earned. */
export const RETURNED = /退回/

/** Somebody's virtual coins. What was there before the first line was earned, too. */
export function describeMicroWallet({ purse }: Person) {
  const totalSpent = purse
    .bill('virtual')
    .filter(({ change, reason }) => change < 0 || RETURNED.test(reason))
    .reduce((sum, { change }) => sum - change, 0)
  return { coinBalance: purse.virtual, totalEarned: purse.virtual + totalSpent, totalSpent }
}
