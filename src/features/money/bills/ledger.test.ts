/*
 * Checks the ledgers against a test service: paging to the end, following a payment, keeping the
 * balance across pages and reading unusual answers. Two tests use the purse data of the service,
 * the others queue a made-up answer right before the load that is to receive it. The assertions
 * read the holders' state, so no page is rendered.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { energyOverview } from '@/shared/energy'
import { formatMonthDayTime } from '@/ui/text/times'
import { createLedger, createLedgers } from './ledger'
import { ledgerTypeIcon } from './ledgerIcons'

const kit = runTestService()
/**
 * Overrides a single answer of the ledger path. Because of `times: 1`, each load that needs
 * made-up data must be preceded by its own call.
 */
const answer = (data: object) =>
  kit.service.faults.add({ path: '/user/asset-ledger', times: 1, refuse: { code: 200, data } })

test('the ledger loads page by page, and each balance is the previous one plus the change', async () => {
  const { list, state } = createLedger('ENERGY')
  await list.refresh()
  // A full page, matching the limit of 30 that fetchLedgerPage sends.
  expect(list.state.get().items).toHaveLength(30)
  while (list.state.get().hasMore) await list.loadMore()
  const { items, hasMore } = list.state.get()
  const lines = kit.service.state.people.get('20001')?.purse.bill('energy')
  // Entries run from newest to oldest, so the first one's `balanceAfter` has to equal the current
  // balance.
  expect([items.length, hasMore, state.get().balance]).toEqual([lines?.length, false, items[0]?.balanceAfter])
  // The oldest entry is left out, as it has no predecessor to compare with.
  for (const [index, entry] of items.slice(0, -1).entries())
    expect(entry.balanceAfter - entry.changeAmount).toBe(items[index + 1]?.balanceAfter)
})

test('an open ledger shows a payment as soon as it has arrived', async () => {
  // This stub never reports that the page closes, so the ledgers keep following the balances.
  const { COPPER: ledger } = createLedgers({ onClose: () => () => {} })
  await ledger.list.refresh()
  const { balance } = ledger.state.get()
  kit.service.state.people.get('20001')?.purse.book('copper', 600, '充值')
  // The test doesn't refresh the ledger again itself. The new overview has to trigger that through
  // followBalances, which gives no promise to await here, hence the waitFor.
  await energyOverview.refresh()
  await vi.waitFor(() => expect(ledger.list.state.get().items[0]).toMatchObject({ changeAmount: 600 }))
  expect(ledger.state.get().balance).toBe(balance + 600)
})

test("the balance stays if a further page doesn't contain it", async () => {
  const { list, state } = createLedger('COPPER')
  answer({ currentBalance: 330, items: [{ id: 2 }], hasMore: true, nextCursor: '2' })
  await list.refresh()
  // This answer has no balance. Only loads of page 0 may set it, so the 330 from the first page
  // must remain.
  answer({ items: [{ id: 1 }] })
  await list.loadMore()
  expect([list.state.get().items.length, state.get().balance]).toEqual([2, 330])
})

test('a page without a cursor is the last one, and an unavailable ledger shows no entries', async () => {
  const { list, state } = createLedger('COPPER')
  // Snake_case names, a balance sent as text and no cursor: although `has_more` is true, `hasMore`
  // must come out false.
  answer({ current_balance: '12', items: [{ id: 1, create_time: '2024-05-01 08:30:00' }], has_more: true })
  await list.refresh()
  const { items, hasMore } = list.state.get()
  expect([hasMore, items[0]?.description, formatMonthDayTime(items[0]?.createTime)]).toEqual([
    false,
    '资产变动',
    '05-01 08:30',
  ])
  answer({ currentBalance: 3, unavailable: true, items: [{ id: 1 }] })
  await list.refresh()
  expect([list.state.get().items, state.get()]).toEqual([[], { balance: 3, unavailable: true }])
  expect([ledgerTypeIcon('chat_reply'), ledgerTypeIcon('')]).toEqual(['chat_bubble_outline', 'receipt_long_outlined'])
})
