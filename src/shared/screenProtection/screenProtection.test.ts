import { expect, test, vi } from 'vitest'
import { createScreenProtection } from './screenProtection'

function startProtection(answer: (ids: string[]) => unknown) {
  let time = 0
  const asked: string[][] = []
  const sent: boolean[] = []
  const protection = createScreenProtection({
    query: async (_kind, ids) => {
      asked.push(ids)
      return answer(ids)
    },
    setSecure: async (secure) => sent.push(secure),
    now: () => time,
  })
  return {
    protection,
    asked,
    sent,
    pass: (seconds: number) => {
      time += seconds * 1000
    },
  }
}

test('the protection of an agent is cached for five minutes, and simultaneous requests share one answer', async () => {
  const { protection, asked, pass } = startProtection(() => ({ protectedIds: [7, 'stranger', null] }))
  const both = await Promise.all([protection.isProtected('ORDINARY', '7'), protection.isProtected('ORDINARY', '7')])
  expect(both).toEqual([true, true])
  expect(await protection.isProtected('SIM_QQ', '8')).toBe(false)
  pass(299)
  await protection.isProtected('ORDINARY', '7')
  expect(asked).toEqual([['7'], ['8']])
  pass(1)
  await protection.isProtected('ORDINARY', '7')
  expect(asked).toHaveLength(3)
})

test('the protection of many agents is requested in parts of 100, without known agents', async () => {
  const { protection, asked } = startProtection(() => ({ protectedIds: ['3'] }))
  await protection.isProtected('ORDINARY', '3')
  const ids = Array.from({ length: 251 }, (_, index) => String(index))
  await protection.prefetch(['', '1', ...ids])
  expect(asked.map((slice) => slice.length)).toEqual([1, 100, 100, 50])
})

test('a request for one agent waits for the list that is already loading', async () => {
  const { protection, asked } = startProtection(() => ({ protectedIds: ['3'] }))
  void protection.prefetch(['2', '3'])
  expect(await protection.isProtected('ORDINARY', '3')).toBe(true)
  expect(asked).toEqual([['2', '3']])
})

test('a failed request counts as "not protected" for 30 seconds', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  let isDown = true
  const { protection, asked, pass } = startProtection(() => {
    if (isDown) throw new Error('down')
    return { protectedIds: ['7'] }
  })
  expect(await protection.isProtected('ORDINARY', '7')).toBe(false)
  isDown = false
  pass(29)
  expect(await protection.isProtected('ORDINARY', '7')).toBe(false)
  pass(1)
  expect(await protection.isProtected('ORDINARY', '7')).toBe(true)
  expect(asked).toHaveLength(2)
})

test('the screen stays protected until the last page releases it', async () => {
  const { protection, sent } = startProtection(() => ({}))
  protection.release()
  protection.hold()
  protection.hold()
  protection.release()
  expect(sent).toEqual([true])
  protection.release()
  protection.release()
  protection.hold()
  expect(sent).toEqual([true, false, true])
})
