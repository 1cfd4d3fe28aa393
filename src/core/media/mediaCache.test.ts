/*
 * Checks the media cache against a storage in memory, a mocked download and a clock that moves
 * only when a test changes `time`. Each test gets an empty storage and builds its own cache on it,
 * so nothing carries over. `load` hands out the response while its copy is still being stored, so
 * tests wait with `settle` before they look at the entries or count on a free download slot.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createMediaCache, type MediaCacheConfig } from './mediaCache'

const DAY = 86_400_000
const config: MediaCacheConfig = { name: 'films', keptUnused: 30 * DAY, mostEntries: 3, freshAtLeast: 7 * DAY }

/** Like the browser's: lists its entries in the order in which they were last put. */
function memoryStorage() {
  const entries = new Map<string, Response>()
  const cache = {
    match: async (address: string) => entries.get(address)?.clone(),
    keys: async () => [...entries.keys()],
    delete: async (address: string) => entries.delete(address),
    async put(address: string, response: Response) {
      const body = await response.text()
      // Setting a key that a Map already holds keeps its old place, so the entry is deleted first:
      // putting a again in a, b, c gives b, c, a.
      entries.delete(address)
      entries.set(address, new Response(body, response))
    },
  }
  return { entries, storage: { open: async () => cache as unknown as Cache } }
}

let time = 0
let memory: ReturnType<typeof memoryStorage>
const download = vi.fn<(address: string) => Promise<Response>>()
const open = () =>
  createMediaCache(config, { ...memory, download, isOwn: (address) => address.startsWith('own'), now: () => time })
const settle = () => new Promise((resolve) => setTimeout(resolve, 5))

beforeEach(() => {
  time = 1e12
  memory = memoryStorage()
  download.mockReset().mockImplementation(async (address) => new Response(address))
})

test.each([
  ['own', 'no-cache', 7],
  ['own', 'public, max-age=2592000', 30],
  ['other', 'no-cache', 0],
  ['other', 'public, Max-Age=86400', 1],
  ['other', null, 7],
])('a file of an %s host with "%s" stays fresh for %i days', async (host, rule, days) => {
  download.mockResolvedValue(new Response('film', { headers: rule ? { 'cache-control': rule } : {} }))
  const cache = open()
  expect(await (await cache.load(host)).text()).toBe('film')
  await settle()
  // For 0 days this steps back one millisecond, to just before the limit. The limit itself no
  // longer counts as fresh, hence the second check one millisecond later.
  time += days * DAY - 1
  expect((await cache.find(host))?.fresh).toBe(true)
  time += 1
  expect((await cache.find(host))?.fresh).toBe(false)
})

test('at most six downloads run at once, and the same file is downloaded once', async () => {
  const answers: (() => void)[] = []
  download.mockImplementation((address) => new Promise((done) => answers.push(() => done(new Response(address)))))
  const cache = open()
  const loads = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'a'].map((address) => cache.load(address))
  await settle()
  expect(download).toHaveBeenCalledTimes(6)
  // Eight loads ask for seven addresses: six start and g waits. Only a is answered here, and g
  // gets its turn once a has been stored.
  answers[0]?.()
  await settle()
  expect(download.mock.calls.map(([address]) => address).join('')).toBe('abcdefg')
  for (const answer of answers) answer()
  expect(await Promise.all(loads.map(async (load) => (await load).text()))).toEqual([...'abcdefga'])
})

test('failed downloads and answers without a file are not cached and can be tried again', async () => {
  download.mockRejectedValueOnce(new TypeError('offline'))
  download.mockResolvedValueOnce(new Response('sign in', { headers: { 'content-type': 'text/html' } }))
  download.mockResolvedValueOnce(new Response('', { status: 404 }))
  const cache = open()
  await expect(cache.load('a')).rejects.toThrow('offline')
  await cache.load('a')
  expect((await cache.load('a')).status).toBe(404)
  await settle()
  expect(memory.entries.size).toBe(0)
  expect(await (await cache.load('a')).text()).toBe('a')
})

test('a full cache drops the file that was not used for the longest time', async () => {
  const cache = open()
  for (const address of 'abc') {
    await cache.load(address)
    await settle()
    time += 2 * DAY
  }
  // Here a was last used six days ago, which is more than one, so finding it puts it again: b, c,
  // a. Then d makes four entries for three places, and b goes.
  await cache.find('a')
  await settle()
  await cache.load('d')
  await settle()
  expect([...memory.entries.keys()].join('')).toBe('cad')
  time += 29 * DAY
  // Now c is the first of four and goes; a, unused for 29 of 30 days, stays.
  await cache.load('e')
  await settle()
  expect([...memory.entries.keys()].join('')).toBe('ade')
})
