import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { session } from '@/core/session'
import { fakeLocks } from '@/platform/fakeLocks'
import { devicePrefs } from '@/platform/prefs'
import { typedLines } from './typedLines'

beforeEach(() => vi.stubGlobal('navigator', { locks: fakeLocks() }))
afterEach(() => vi.unstubAllGlobals())

const isKept = async () => (await devicePrefs.keys('kept_work')).length > 0

test('unsent text survives a restart and a sign-out until it is sent', async () => {
  const lines = typedLines('game')
  const find = async (id: string) => {
    const line = lines.of(id)
    await new Promise((done) => setTimeout(done, 20))
    return line
  }
  const first = await find('1')
  first.set('写了一半')
  await expect.poll(isKept).toBe(true)
  await session.clearSession()
  const second = await find('1')
  expect([second.get(), (await find('2')).get()]).toEqual(['写了一半', ''])
  second.set('')
  await expect.poll(isKept).toBe(false)
})

test('text that returns after the session has ended is there at the next sign-in', async () => {
  const line = typedLines('game').of('3')
  await new Promise((done) => setTimeout(done, 20))
  line.set('在路上')
  await expect.poll(isKept).toBe(true)
  line.set('')
  await session.clearSession()
  line.set('在路上')
  await expect.poll(isKept).toBe(true)
  const next = typedLines('game').of('3')
  await expect.poll(next.get).toBe('在路上')
})
