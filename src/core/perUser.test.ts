/*
 * Checks that state made for one user never shows up for the next, for a holder with its own
 * action and for a bare value. Users are switched by saving a new id in the shared session, which
 * makes `perUser` build a fresh holder on next use.
 */
import { expect, test } from 'vitest'
import { stateHolder, type Watchable } from './holders'
import { perUser } from './perUser'
import { session } from './session'

/** A holder with an action that waits before it changes the state. */
function createStamps() {
  const state = stateHolder<readonly string[]>([])
  return {
    state: state as Watchable<readonly string[]>,
    async collect(letter: Promise<string>) {
      const stamp = await letter
      state.set((stamps) => [...stamps, stamp])
    },
  }
}

test('no state or late change of one user reaches the next, and watchers follow the current user', async () => {
  const stamps = perUser(createStamps)
  const seen: string[] = []
  const { state, collect } = stamps
  const stop = state.watch((now) => seen.push(now.join() || 'none'))
  await collect(Promise.resolve('a'))
  let arrive = (_stamp: string) => {}
  // Still pending when the user changes. `collect` already runs on user 1's holder, so 'b' ends up
  // there and the new state stays empty.
  const late = collect(new Promise((resolve) => (arrive = resolve)))
  await session.saveUserId('2')
  arrive('b')
  await late
  expect(state.get()).toEqual([])
  await collect(Promise.resolve('c'))
  expect([seen, stamps.state]).toEqual([['a', 'none', 'c'], state])
  stop()
  await session.saveUserId('3')
  expect(seen).toHaveLength(3)
})

test('a plain value is reset when the user changes', async () => {
  const choice = perUser(() => stateHolder('none'))
  const seen: string[] = []
  choice.watch((value) => seen.push(value))
  choice.set('one')
  await session.saveUserId('4')
  expect([choice.get(), seen]).toEqual(['none', ['one', 'none']])
})
