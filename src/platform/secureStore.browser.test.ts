/*
 * Exercises the browser store through its public calls and looks into IndexedDB directly where
 * those calls can't show the result. The tests share one real database and the item `token`, so
 * each begins by writing the value it needs.
 */
import { expect, test, vi } from 'vitest'
import type { openDeviceKey } from './deviceKey'
import { secureStore } from './secureStore'

/**
 * Settles only on success, so a failed request shows up as a test that times out.
 */
const answerOf = <T>(request: IDBRequest<T>) =>
  new Promise<T>((ok) => {
    request.onsuccess = () => ok(request.result)
  })

test('a stored value can be read again and is stored encrypted', async () => {
  await secureStore.write('token', 'abc.def')
  expect(await secureStore.read('token')).toBe('abc.def')
  const db = await answerOf(indexedDB.open('secure-store'))
  const raw = await answerOf(db.transaction('items').objectStore('items').get('item:token'))
  expect(new TextDecoder().decode(raw.data)).not.toContain('abc')
  await secureStore.remove('token')
  expect(await secureStore.read('token')).toBeUndefined()
})

test('a value that a full device cannot store can still be read until the app ends', async () => {
  await secureStore.write('token', 'old')
  const { put } = IDBObjectStore.prototype
  // The put itself succeeds and its transaction is then aborted, so the write fails late and the
  // value has to come from memory.
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...args) {
    const request = put.apply(this, args)
    request.addEventListener('success', () => this.transaction.abort())
    return request
  })
  await secureStore.write('token', 'abc.def')
  expect(await secureStore.read('token')).toBe('abc.def')
  full.mockRestore()
  // A successful write must also drop the value kept in memory, or the next read would still give
  // `abc.def`.
  await secureStore.write('token', 'new')
  expect(await secureStore.read('token')).toBe('new')
})

test('opening the device key at the start only reads from the database', async () => {
  await secureStore.write('token', 'abc.def')
  const opened = vi.spyOn(IDBDatabase.prototype, 'transaction')
  // The query makes this a separate module instance without the state of the first, as after a
  // restart.
  const next: { openDeviceKey: typeof openDeviceKey } = await import(
    /* @vite-ignore */ new URL('./deviceKey.ts?started-again', import.meta.url).href
  )
  expect((await next.openDeviceKey()).key.usages).toContain('decrypt')
  expect(opened.mock.calls.map(([, mode]) => mode)).toEqual(['readonly'])
  opened.mockRestore()
})
