import { expect, test } from 'vitest'
import { createPrefs, memoryShelf } from './prefs'

test('values are read with their own type, and broken values or other types are undefined', async () => {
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

test('on a full device, values are kept in memory and stored as soon as there is room', async () => {
  const shelf = memoryShelf()
  let room = 1
  const full = {
    ...shelf,
    get length() {
      return shelf.length
    },
    setItem(key: string, text: string) {
      if (shelf.getItem(key) === null && shelf.length >= room) throw new DOMException('', 'QuotaExceededError')
      shelf.setItem(key, text)
    },
  }
  const prefs = createPrefs(full)
  await prefs.write('picture', 'large')
  await prefs.write('draft', '今晚')
  await prefs.write('draft', '今晚见')
  expect([await prefs.readText('draft'), await prefs.keys()]).toEqual(['今晚见', ['picture', 'draft']])
  expect(await createPrefs(shelf).readText('draft')).toBeUndefined()
  await prefs.remove('picture')
  expect(await createPrefs(shelf).readText('draft')).toBe('今晚见')
  room = 0
  await prefs.write('note', '好')
  await prefs.remove('note')
  expect([await prefs.readText('note'), await prefs.keys()]).toEqual([undefined, ['draft']])
})

test('texts of a user are stored encrypted and can be read again, and settings of the device are not encrypted', async () => {
  const shelf = memoryShelf()
  shelf.setItem('draft:1:old', '"从前的"')
  const steps: (() => void)[] = []
  const sealer = {
    seal: (text: string) => new Promise<string>((done) => steps.push(() => done([...text].reverse().join('')))),
    unseal: async (sealed: string) => [...sealed].reverse().join(''),
  }
  const prefs = createPrefs(shelf, sealer)
  const finishSealing = async () => {
    for (const step of steps.splice(0)) step()
    await new Promise((done) => setTimeout(done))
  }
  await prefs.write('consent', 'v5')
  await prefs.write('draft:1:2', '今晚')
  await prefs.write('draft:1:2', '今晚见')
  // the app may end here
  expect([shelf.getItem('consent'), shelf.getItem('draft:1:2')]).toEqual(['"v5"', '"今晚见"'])
  await finishSealing()
  expect([shelf.getItem('draft:1:2'), await prefs.readText('draft:1:2')]).toEqual(['~"见晚今"', '今晚见'])

  const rest = prefs.sealAll()
  expect(await prefs.readText('draft:1:old')).toBe('从前的')
  await finishSealing()
  await rest
  expect([shelf.getItem('draft:1:old'), await prefs.readText('draft:1:old')]).toEqual(['~"的前从"', '从前的'])
})
