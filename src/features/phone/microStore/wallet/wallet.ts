import { pagedHolder } from '@/core/pagedHolder'
import { microWallet } from '@/shared/microWallet'
import { fetchWallet } from '../api'
import type { MicroWalletEntry } from '../records/wallet'

/** The newest lines first. Each first page brings the balance that goes with it. */
export function createLedger() {
  const ledger = pagedHolder({
    async load(page: number, _: undefined, cursor: string | undefined) {
      const { wallet, ...lines } = await fetchWallet(cursor)
      if (page === 0) microWallet.set(wallet)
      return lines
    },
    keyOf: ({ id }: MicroWalletEntry) => id,
  })
  void ledger.ensure()
  return ledger
}
