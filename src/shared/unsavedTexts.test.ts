import { expect, test, vi } from 'vitest'
import { session } from '@/core/session'
import { fakeLocks } from '@/platform/fakeLocks'
import { createUnsavedTexts } from './unsavedTexts'

/** As after a restart of the app. */
async function openTexts() {
  const texts = createUnsavedTexts()
  await texts.ready()
  return texts
}
const settle = () => new Promise((done) => setTimeout(done))

test('unsaved text survives a restart, is not shown to other users, and can be cleared', async () => {
  await session.saveUserId('1')
  const first = await openTexts()
  first.keep('memory 7', '记得带伞')
  first.keep('note 7', '')
  first.keep('gift 7', '生日快乐')
  first.drop('gift 7')
  await settle()
  const next = await openTexts()
  expect(['memory 7', 'note 7', 'gift 7'].map(next.read)).toEqual(['记得带伞', '', undefined])

  await session.saveUserId('2')
  expect((await openTexts()).read('memory 7')).toBeUndefined()

  await session.saveUserId('1')
  const later = await openTexts()
  expect(later.read('memory 7')).toBe('记得带伞')
  await later.clear()
  expect((await openTexts()).read('memory 7')).toBeUndefined()
})

test('texts typed in two tabs are both kept after the tabs are closed', async () => {
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  await session.saveUserId('4')
  const [one, other] = [await openTexts(), await openTexts()]
  one.keep('memory 7', '记得带伞')
  other.keep('memory 8', '记得带书')
  await settle()
  // both tabs are closed now, so their locks are free
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  const next = await openTexts()
  expect(['memory 7', 'memory 8'].map(next.read)).toEqual(['记得带伞', '记得带书'])
  vi.unstubAllGlobals()
})

test('if there are too many texts, the ones changed last are kept', async () => {
  await session.saveUserId('3')
  const texts = await openTexts()
  for (let place = 0; place < 60; place++) texts.keep(`${place}`, 'a')
  texts.keep('0', 'b')
  texts.keep('new', 'c')
  await settle()
  const next = await openTexts()
  expect(['0', '1', '2', 'new'].map(next.read)).toEqual(['b', undefined, 'a', 'c'])
})
