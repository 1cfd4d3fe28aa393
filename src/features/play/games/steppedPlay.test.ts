import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tellAppState } from '@/core/appLife'
import { createSteppedPlay, type Step } from './steppedPlay'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  // The app state outlives a single test, so a test that stops while the app is paused must not
  // leave it paused for the next one.
  tellAppState('resumed')
  vi.useRealTimers()
})

interface Shown extends Step {
  readonly move: string
}

function openPlay() {
  const closers: (() => void)[] = []
  const page = {
    alive: true,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
  }
  const play = createSteppedPlay<Shown>(page)
  const shown: string[] = []
  play.state.watch((step) => shown.push(step?.move ?? 'end'))
  const close = () => {
    page.alive = false
    for (const closer of closers) closer()
  }
  return { play, shown, close }
}

test('moves that arrive while others are being shown come after them, and the end is reported once', () => {
  const { play, shown } = openPlay()
  const moves = ['draw', 'guess']
  const onEnd = vi.fn()
  // Takes from the queue when the next step is asked for, so a move pushed during play is still
  // found.
  function* tellMoves(): Generator<Shown> {
    for (let move = moves.shift(); move; move = moves.shift()) yield { move, lasts: 1000 }
  }
  play.play(tellMoves(), onEnd)
  vi.advanceTimersByTime(1500)
  moves.push('reveal')
  vi.advanceTimersByTime(1499)
  // The time is now 2999 ms: "reveal" came at 2000 and lasts until 3000, so the end may not be
  // reported yet.
  expect([shown, onEnd.mock.calls.length]).toEqual([['draw', 'guess', 'reveal'], 0])
  vi.advanceTimersByTime(1)
  expect([shown.at(-1), onEnd.mock.calls.length]).toEqual(['end', 1])
})

test('a step restarts when the user returns to the app, and no more steps are shown after leaving the page', () => {
  const { play, shown, close } = openPlay()
  const onEnd = vi.fn()
  const steps = ['draw', 'guess', 'reveal'].map((move) => ({ move, lasts: 1000 }))
  play.play(steps, onEnd)
  vi.advanceTimersByTime(900)
  tellAppState('paused')
  vi.advanceTimersByTime(60_000)
  tellAppState('resumed')
  vi.advanceTimersByTime(999)
  expect(shown).toEqual(['draw'])
  vi.advanceTimersByTime(1)
  close()
  vi.advanceTimersByTime(60_000)
  // Leaving the page clears the state, which records "end", but must not call onEnd or leave a
  // timer running.
  expect([shown, onEnd.mock.calls.length, vi.getTimerCount()]).toEqual([['draw', 'guess', 'end'], 0, 0])
})

test('a step can wait for the user to continue, and an error in the script ends all steps', () => {
  const { play } = openPlay()
  const onEnd = vi.fn()
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  function* script(): Generator<Shown> {
    // An endless step has no time limit, so next() is what moves the script on to its error.
    yield { move: 'opening', lasts: Number.POSITIVE_INFINITY }
    throw new Error('odd record')
  }
  play.play(script(), onEnd)
  vi.advanceTimersByTime(100_000)
  expect(play.state.get()).toBeDefined()
  play.next()
  expect([play.state.get(), onEnd.mock.calls.length]).toEqual([undefined, 1])
})
