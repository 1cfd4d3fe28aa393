import { expect, test } from 'vitest'
import { createPrefs, memoryShelf } from './prefs'

test('values keep their kind, and what is broken or of another kind reads as not there', async () => {
  const shelf = memoryShelf()
  const prefs = createPrefs(shelf)
  await prefs.write('n', 3)
  await prefs.write('list', ['a', 'b'])
  shelf.setItem('broken', '{')
  expect(await prefs.readInt('n')).toBe(3)
  expect(await prefs.readText('n')).toBeUndefined()
  expect(await prefs.readTextList('list')).toEqual(['a', 'b'])
  expect(await prefs.read('broken')).toBeUndefined()
  expect(await prefs.keys('l')).toEqual(['list'])
})
