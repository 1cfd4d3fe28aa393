import { stateHolder } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { followBalances } from '@/shared/energy'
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

/** While the page is open, payments and rewards may arrive, which users are told to look up here. */
export function createLedgers(page: Pick<Page, 'onClose'>) {
  const ledgers = { ENERGY: createLedger('ENERGY'), COPPER: createLedger('COPPER') }
  const isLoaded = ({ list }: Ledger) => !list.state.get().loading
  const read = (ledger: Ledger) => (isLoaded(ledger) ? ledger.state.get().balance : undefined)
  followBalances(
    page,
    () => ({ energy: read(ledgers.ENERGY), coins: read(ledgers.COPPER) }),
    () => Object.values(ledgers).map((ledger) => isLoaded(ledger) && ledger.list.renew({ quietly: true })),
  )
  return ledgers
}
