/*
 * Checks the ledger against the test service: its paging, its reaction to a payment and its end at
 * a blank cursor. Each test creates its own ledger, which starts loading by itself, and reads the
 * outcome from the ledger's state or the shared `microWallet`.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { microWallet } from '@/shared/microWallet'
import { createLedger } from './wallet'

const kit = runTestService()
/**
 * `onClose` never calls what it is given, so the ledgers keep watching the wallet.
 */
const page = { onClose: () => () => {} }
const WALLET = '/deziv/micro-store/wallet'

test('loads the transactions page by page, and the balance with the first page', async () => {
  await kit.signIn('20008')
  const purse = kit.service.state.people.get('20008')?.purse
  // These 35 payments and the entry for the earlier balance make the 36 expected below. That entry
  // is the oldest, so it comes last.
  for (let place = 0; place < 35; place++) purse?.pay('virtual', 1, `购买「${place}」`)
  const ledger = createLedger(page)
  await ledger.refresh()
  expect(microWallet.state.get().value?.coinBalance).toBe(purse?.virtual)
  await ledger.loadMore()
  const { items, hasMore } = ledger.state.get()
  expect([items.length, items.at(-1)?.description, hasMore]).toEqual([36, '此前结余', false])
})

test('a payment that is made while the wallet is open appears among its transactions', async () => {
  const ledger = createLedger(page)
  await ledger.ensure()
  kit.service.state.people.get('20001')?.purse.pay('virtual', 12, '购买「姜茶一壶」')
  // Refreshes the wallet, not the ledger. The changed balance makes the ledger renew itself
  // without anyone awaiting it, hence the `waitFor`.
  await microWallet.refresh()
  await vi.waitFor(() => expect(ledger.state.get().items[0]?.description).toBe('购买「姜茶一壶」'))
})

test('a blank cursor ends the list of transactions, even if the service says that there are more', async () => {
  // The entry has nothing but an id and the wallet's fields are absent, so this also covers the
  // default description and the zeros.
  const data = { ledger: [{ id: 1 }], nextCursor: ' ', hasMore: true }
  kit.service.faults.add({ path: WALLET, times: 2, refuse: { code: 200, data } })
  const ledger = createLedger(page)
  await ledger.refresh()
  expect(ledger.state.get()).toMatchObject({
    hasMore: false,
    items: [{ description: '微聊虚拟币变动', changeAmount: 0 }],
  })
  expect(microWallet.state.get().value?.coinBalance).toBe(0)
})
