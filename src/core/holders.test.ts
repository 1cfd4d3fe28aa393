import { expect, test } from 'vitest'
import { ApiException } from './api'
import { asyncHolder, holderFamily } from './holders'

test('only the newest load counts, and a failed refresh keeps the value', async () => {
  const answers: { ok: (value: string) => void; fail: (error: Error) => void }[] = []
  const holder = asyncHolder(() => new Promise<string>((ok, fail) => answers.push({ ok, fail })))
  const first = holder.refresh()
  const second = holder.refresh()
  answers[1]?.ok('new')
  await second
  answers[0]?.ok('old')
  await first
  expect(holder.state.get()).toEqual({ loading: false, loaded: true, value: 'new', error: undefined })
  const third = holder.refresh()
  expect(holder.state.get()).toMatchObject({ loading: true, value: 'new' })
  answers[2]?.fail(new Error('gone'))
  await third
  expect(holder.state.get()).toMatchObject({ loading: false, value: 'new', error: new Error('gone') })
})

test('a value is removed when the service answers that it does not exist', async () => {
  const answers = ['old', new ApiException('不存在', 404), 'back', new ApiException('不存在', 404)]
  const holder = asyncHolder(async () => {
    const answer = answers.shift()
    if (answer instanceof Error) throw answer
    return answer
  })
  for (const look of [holder.refresh, holder.renewQuietly]) {
    await holder.refresh()
    await look()
    expect(holder.state.get()).toMatchObject({ loading: false, loaded: false, value: undefined, error: { code: 404 } })
  }
})

test('refresh waits for the newest load, or for a value that is set meanwhile', async () => {
  const answers: ((value: string) => void)[] = []
  const holder = asyncHolder(() => new Promise<string>((ok) => answers.push(ok)))
  const seen = holder.refresh().then(() => holder.state.get().value)
  void holder.refresh()
  answers[0]?.('old')
  setTimeout(() => answers[1]?.('new'), 5)
  expect(await seen).toBe('new')
  // setting a value meanwhile ends the waiting
  const dropped = holder.refresh()
  holder.set('own')
  answers[2]?.('late')
  await dropped
  expect(holder.state.get().value).toBe('own')
})

test('a quiet refresh changes the state only if it brings a new value', async () => {
  const answers = [() => 'old', () => Promise.reject(new Error('offline')), () => 'new']
  const holder = asyncHolder(async () => answers.shift()?.())
  await holder.refresh()
  const shown = holder.state.get()
  await holder.renewQuietly()
  expect(holder.state.get()).toBe(shown)
  await holder.renewQuietly()
  expect(holder.state.get()).toEqual({ ...shown, value: 'new' })
})

test('callers that need a first value share one load, and returning to a page loads again', async () => {
  let loads = 0
  const holder = asyncHolder(async () => ++loads)
  await Promise.all([holder.ensure(), holder.ensure()])
  await holder.ensure()
  expect(loads).toBe(1)
  // a page is shown again right after its value was changed
  await Promise.all([holder.refresh(), holder.refreshOnReturn()])
  expect(loads).toBe(2)
  await holder.refreshOnReturn()
  expect(loads).toBe(3)
  const empty = asyncHolder(async () => void loads++)
  await empty.ensure()
  await empty.ensure()
  expect([loads, empty.state.get()]).toMatchObject([4, { loading: false, loaded: true }])
})

test('equal keys return the same holder', () => {
  const family = holderFamily((key: { board: string; period: string }) => ({ key }))
  expect(family.of({ board: 'a', period: 'day' })).toBe(family.of({ board: 'a', period: 'day' }))
  expect(family.of({ board: 'a', period: 'day' })).not.toBe(family.of({ board: 'b', period: 'day' }))
})

test('a holder is dropped when the last page that holds it closes', () => {
  const family = holderFamily((key: string) => ({ key }))
  const closers: (() => void)[] = []
  const page = { onClose: (listener: () => void) => closers.push(listener) }
  const first = family.hold(page, 'a')
  expect(family.hold(page, 'a')).toBe(first)
  closers[0]?.()
  expect(family.of('a')).toBe(first)
  closers[1]?.()
  expect(family.of('a')).not.toBe(first)
})
