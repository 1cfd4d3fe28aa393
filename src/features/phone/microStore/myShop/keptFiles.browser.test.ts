/*
 * Keeps a file through one instance and looks it up through new ones, whose memory is empty, so
 * that it must come from the device's storage.
 */
import { expect, test, vi } from 'vitest'
import { createKeptFiles } from './keptFiles'

test('a file outlives the app until it is dropped', async () => {
  const before = createKeptFiles()
  const name = before.keep(new File(['pixels'], 'card.jpg', { type: 'image/jpeg' }))
  const afterReload = () => createKeptFiles().find(name)
  // `keep` and `drop` don't wait for the storage, hence the polling.
  const file = await vi.waitFor(async () => (await afterReload()) ?? Promise.reject(new Error('no file')))
  expect([file.name, file.type, await file.text()]).toEqual(['card.jpg', 'image/jpeg', 'pixels'])
  before.drop(name)
  await vi.waitFor(async () => expect(await afterReload()).toBeUndefined())
})
