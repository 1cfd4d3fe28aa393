import { expect, test } from 'vitest'
import { sectionInView } from './sectionInView'

/** Three sections of 600, 300 and 200 in a list that shows 500 at a time. */
const read = (scrollTop: number, heights = [600, 300, 200]) => {
  const starts = heights.map((_, at) => heights.slice(0, at).reduce((sum, height) => sum + height, 0))
  const tops = starts.map((start) => start - scrollTop)
  const scrollHeight = heights.reduce((sum, height) => sum + height, 0)
  return sectionInView({ tops, line: 100, scrollTop, scrollHeight, clientHeight: 500 })
}

test('every section is selected at some scroll position, even short last ones', () => {
  expect([0, 300, 380, 440, 520, 600].map((scrollTop) => read(scrollTop))).toEqual([0, 0, 1, 1, 2, 2])
  // hardly anything to scroll
  expect([read(0, [300, 100, 120]), read(20, [300, 100, 120])]).toEqual([0, 2])
})
