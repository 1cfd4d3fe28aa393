import { expect, test } from 'vitest'
import { loadOrTell } from './loadOrTell'
import { toastSlot } from './slots'

test('a tap whose code does not arrive is answered, and the next one tries again', async () => {
  const sheet = { open: () => {} }
  let isOnline = false
  const load = async () => {
    if (!isOnline) throw new TypeError('Failed to fetch dynamically imported module')
    return sheet
  }
  expect([await loadOrTell(load), toastSlot.get()?.text]).toEqual([undefined, '网络连接失败'])
  isOnline = true
  expect(await loadOrTell(load)).toBe(sheet)
})
