import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { microWallet } from '@/shared/microWallet'
import { fetchWallet } from '../api'
import type { MicroWalletEntry } from '../records/wallet'

/** The transactions, newest first. Their first page also contains the current balance. */
export function createLedger(page: Pick<Page, 'onClose'>) {
  /** The balance that belongs to the loaded transactions. */
  let balance: number | undefined
  const ledger = pagedHolder({
    async load(number: number, _: undefined, cursor: string | undefined) {
      const { wallet, ...lines } = await fetchWallet(cursor)
      if (number === 0) {
        balance = wallet.coinBalance
        microWallet.set(wallet)
      }
      return lines
    },
    keyOf: ({ id }: MicroWalletEntry) => id,
  })
  // a payment may end after its page was closed: load the new transaction
  page.onClose(
    microWallet.state.watch(({ value }) => {
      if (balance !== undefined && value && value.coinBalance !== balance) void ledger.renew({ quietly: true })
    }),
  )
  void ledger.ensure()
  return ledger
}
