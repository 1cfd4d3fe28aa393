import { expect, test } from 'vitest'
import { openSnapshotFiles, parseSnapshotFileName } from './snapshotFiles'

/** Keeps files by URL, in the order in which they were written, as browsers do. */
function makeStorage() {
  const files = new Map<string, string>()
  const cache = {
    keys: async () => [...files.keys()].map((url) => ({ url })),
    match: async (url: string) => (files.has(url) ? new Response(files.get(url)) : undefined),
    put: async (url: string, response: Response) => {
      const text = await response.text()
      files.delete(url)
      files.set(url, text)
    },
    delete: async (url: string) => files.delete(url),
  }
  const storage = { open: async () => cache, delete: async () => files.clear() }
  return { files, storage: storage as unknown as CacheStorage }
}

test('a stored picture and its height are found after a restart, until the pictures are cleared', async () => {
  const { files, storage } = makeStorage()
  files.set('/chat_html_snapshots/half-written.tmp', 'x')
  await openSnapshotFiles(storage).write('page', '<svg/>', 123.46)
  const again = openSnapshotFiles(storage)
  await expect.poll(() => again.find('page')).toMatchObject({ height: 123.5, bytes: 6 })
  const file = again.find('page')
  expect(file && (await again.read(file))).toBe('<svg/>')
  expect([again.find('other'), files.size]).toEqual([undefined, 1])
  await again.clear()
  expect([again.find('page'), files.size]).toEqual([undefined, 0])
})

test('the least recently used pictures are deleted first', async () => {
  const { storage } = makeStorage()
  const pictures = openSnapshotFiles(storage)
  const large = 'x'.repeat(30 * 1024 * 1024)
  await pictures.write('a', large, 10)
  await pictures.write('b', large, 10)
  const a = pictures.find('a')
  if (a) await pictures.read(a)
  await expect.poll(async () => (await (await storage.open('')).keys()).at(-1)?.url).toContain(a?.key)
  await pictures.write('c', large, 10)
  expect(['a', 'b', 'c'].map((name) => pictures.find(name) !== undefined)).toEqual([true, false, true])
})

test('reads the key, height and size from a file name, and ignores other names', () => {
  const key = '0123456789abcdef'.repeat(2)
  expect(parseSnapshotFileName(`https://host/chat_html_snapshots/${key}_1234_5678.svg`)).toEqual({
    key,
    height: 123.4,
    bytes: 5678,
  })
  for (const name of [`${key}0_1_1.svg`, `${key.toUpperCase()}_1_1.svg`, `${key}_1_1.svg.tmp`])
    expect(parseSnapshotFileName(`/x/${name}`)).toBeUndefined()
})
