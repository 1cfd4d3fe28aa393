/*
 * Checks the line breaks, accent colors and file names of posters without a canvas, as a text's
 * width is simply its length here.
 */
import { expect, test } from 'vitest'
import { cleanFileName } from './posterFile'
import { readableAccent, wrapText } from './posterText'

const measure = (part: string) => part.length

// In the first row, the full stop is the eighth character of a line that is seven wide, because
// closing punctuation may stick out.
test.each([
  ['旧书店的守夜人。灯亮着', 7, 5, ['旧书店的守夜人。', '灯亮着']],
  ['第一行\n第二行很长很长', 5, 5, ['第一行', '第二行很长', '很长']],
  ['一二三四五六七八九', 3, 2, ['一二三', '四五…']],
  ['  ', 3, 2, []],
])('the text %j is broken into lines of %i characters', (text, width, most, lines) =>
  expect(wrapText(text, width, most, measure)).toEqual(lines),
)

test('an accent color is readable on black and keeps its hue', () => {
  expect(readableAccent('#000000ff')).toBe('#ffffff')
  // Already bright enough, so only the alpha digits are dropped.
  expect(readableAccent('#ffd76bff')).toBe('#ffd76b')
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) =>
    Number.parseInt(readableAccent('#14264aff').slice(at, at + 2), 16),
  )
  expect(blue).toBeGreaterThan(green)
  expect(green).toBeGreaterThan(red)
  expect(red).toBeGreaterThan(100)
})

test('a file name made from an id contains no path', () =>
  expect(cleanFileName('share_../a/7_b-c')).toBe('share_a7_b-c'))
