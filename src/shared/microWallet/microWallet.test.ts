import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { microWallet, readMicroWallet } from '.'

const kit = runTestService()

test('reads old and new field names of the wallet, and missing amounts as 0', () => {
  expect(readMicroWallet({ coinBalance: null, coin_balance: '30', totalEarned: 4.9 })).toEqual({
    coinBalance: 30,
    totalEarned: 4,
    totalSpent: 0,
  })
  expect(readMicroWallet('much').coinBalance).toBe(0)
})

test('the wallet shows the current balance, and is not shown to the next user', async () => {
  await microWallet.refresh()
  const first = microWallet.state.get().value
  kit.service.state.people.get('20001')?.purse.pay('virtual', 300, '转账给沈砚')
  await microWallet.refresh()
  expect(microWallet.state.get().value).toEqual({
    coinBalance: (first?.coinBalance ?? 0) - 300,
    totalEarned: first?.totalEarned,
    totalSpent: (first?.totalSpent ?? 0) + 300,
  })
  await kit.signIn('13800000002')
  expect(microWallet.state.get().value).toBeUndefined()
})
