import { stateHolder } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { type Asset, fetchLedgerPage } from './api'

/** The changes of one balance. They stay loaded while the page shows the other one. */
export function createLedger(asset: Asset) {
  const state = stateHolder({ balance: 0, unavailable: false })
  let newest = 0
  const list = pagedHolder({
    async load(page: number, _: undefined, cursor) {
      const mine = page === 0 ? ++newest : 0
      const answer = await fetchLedgerPage(asset, cursor)
      // further pages may not contain the balance
      if (mine === newest) state.set({ balance: answer.currentBalance, unavailable: answer.unavailable })
      return answer
    },
    keyOf: (entry) => entry.id,
  })
  return { asset, list, state }
}

export type Ledger = ReturnType<typeof createLedger>
