import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { startLaunch } from './launch'
import { openingAt } from './openingScene'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function promiseWithEnd<T = void>() {
  let end: (value: T) => void = () => {}
  const promise = new Promise<T>((resolve) => {
    end = resolve
  })
  return { promise, end }
}

/** Starts the launch with fake tools. Animations end when the test ends them. */
function launchWith({ isSignedIn = async () => false, store = createPrefs(memoryShelf()) } = {}) {
  const opened: string[] = []
  const runs: { duration: number; end: () => void }[] = []
  const page = { alive: true, onClose: () => () => {} }
  const launch = startLaunch(page, {
    prefs: store,
    isSignedIn,
    open: (location) => opened.push(location),
    fadeTo: (location) => opened.push(`under ${location}`),
    prepare: () => {},
    play: (duration) => {
      const { promise, end } = promiseWithEnd()
      runs.push({ duration, end })
      return { finished: promise, stop: end }
    },
  })
  const settle = () => vi.advanceTimersByTimeAsync(0)
  return { launch, page, opened, runs, store, settle }
}

test('the intro is only played on the first start', async () => {
  const first = launchWith()
  await first.settle()
  expect(first.launch.state.get().look).toBe('intro')
  expect(await first.store.readBool('has_shown_app_launch_animation')).toBe(true)
  expect(first.opened).toEqual([])
  first.runs[0]?.end()
  await first.settle()
  expect(first.opened).toEqual(['under /loginPage'])

  const second = launchWith({ store: first.store, isSignedIn: async () => true })
  await second.settle()
  expect(second.opened).toEqual(['/home'])
  expect(second.runs).toEqual([])
})

test('skipping the intro several times opens the next page once', async () => {
  const { launch, opened, runs, settle } = launchWith()
  await settle()
  launch.skipIntro()
  launch.skipIntro()
  runs[0]?.end()
  await settle()
  expect(runs.map((run) => run.duration)).toEqual([2600])
  await settle()
  launch.skipIntro()
  expect(opened).toEqual(['under /loginPage'])
})

test('errors do not keep the user on the launch page', async () => {
  const fail = async () => {
    throw new Error('broken')
  }
  const { opened, settle } = launchWith({
    isSignedIn: fail,
    store: { ...createPrefs(memoryShelf()), readBool: fail },
  })
  await settle()
  expect(opened).toEqual(['/loginPage'])

  const readOnly = launchWith({ store: { ...createPrefs(memoryShelf()), write: fail } })
  await readOnly.settle()
  readOnly.launch.skipIntro()
  await readOnly.settle()
  expect(readOnly.opened).toEqual(['under /loginPage'])
})

test('the logo is shown while the session is slow to load, and a closed page opens nothing', async () => {
  const answer = promiseWithEnd<boolean>()
  const { launch, page, opened, settle } = launchWith({ isSignedIn: () => answer.promise })
  await vi.advanceTimersByTimeAsync(599)
  expect(launch.state.get().look).toBe('empty')
  await vi.advanceTimersByTimeAsync(1)
  expect(launch.state.get().look).toBe('logo')
  page.alive = false
  answer.end(true)
  await settle()
  expect(opened).toEqual([])
})

test("the lines of the logo turn into the brand mark, and the logo's eyes blink once", () => {
  expect(openingAt(0.5).logo).toMatchObject({ roofProgress: 1, strokeOpacity: 1, markOpacity: 0, eyesIn: 0 })
  expect(openingAt(0.792).logo.blink).toBeCloseTo(1)
  expect(openingAt(1)).toMatchObject({
    reveal: 1,
    signature: 0.36,
    logo: { strokeOpacity: 0, markOpacity: 1, blink: 0 },
  })
})
