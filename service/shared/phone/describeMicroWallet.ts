import type { Person } from '../../world/records'

/** Matches refunds in the ledger. They reduce what was spent, and don't count as earned. */
export const RETURNED = /退回/

/** A user's virtual coins. The initial balance counts as earned. */
export function describeMicroWallet({ purse }: Person) {
  const totalSpent = purse
    .bill('virtual')
    .filter(({ change, reason }) => change < 0 || RETURNED.test(reason))
    .reduce((sum, { change }) => sum - change, 0)
  return { coinBalance: purse.virtual, totalEarned: purse.virtual + totalSpent, totalSpent }
}
