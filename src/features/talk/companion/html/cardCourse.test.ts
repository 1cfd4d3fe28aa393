import { expect, test } from 'vitest'
import { advance, type CardCourse, type CardNews } from './cardCourse'

const FIRST: CardCourse = { height: 100, expanded: false, isTouched: false, changes: 0 }
const measured = (height: number, at = 0): CardNews => ({ what: 'measured', height, at, foldedHeight: 300 })
const go = (...all: CardNews[]) => all.reduce(advance, FIRST)

test.each<[string, CardNews[], Partial<CardCourse>]>([
  ['takes the height of its page', [measured(250.2)], { height: 251, expanded: false }],
  ['ignores a change of its height by one pixel', [measured(101)], { height: 100, changes: 1 }],
  ['is at most 30000 pixels high', [measured(1e9)], { height: 30_000 }],
  ['stays folded when it grows by itself', [measured(900)], { height: 900, expanded: false }],
  ['unfolds when it grows after a tap', [{ what: 'tapped', at: 10 }, measured(900, 500)], { expanded: true }],
  [
    'stays folded when it grows long after a tap',
    [{ what: 'tapped', at: 10 }, measured(900, 6000)],
    { expanded: false },
  ],
  [
    'stays folded when it still fits after a tap',
    [{ what: 'tapped', at: 10 }, measured(300, 500)],
    { height: 300, expanded: false },
  ],
  [
    'stays folded when the user has folded it after the tap',
    [{ what: 'tapped', at: 0 }, measured(900, 1), { what: 'folded' }, measured(1200, 2)],
    { height: 1200, expanded: false },
  ],
  [
    'keeps its height but forgets the tap when its page is opened again',
    [{ what: 'tapped', at: 0 }, measured(900, 1), { what: 'reopened' }],
    { height: 900, expanded: true, isTouched: false },
  ],
])('an HTML card %s', (_, news, course) => expect(go(...news)).toMatchObject(course))

test('a page that keeps changing its height is ignored until there is a new text or a tap', () => {
  const endless = Array.from({ length: 40 }, (_, place) => measured(200 + place * 10))
  const stopped = go(...endless)
  expect(stopped.height).toBe(480)
  expect(advance(stopped, measured(9999))).toBe(stopped)
  for (const reason of [{ what: 'written' }, { what: 'tapped', at: 0 }] as const)
    expect(advance(advance(stopped, reason), measured(700)).height).toBe(700)
})
