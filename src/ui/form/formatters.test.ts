import { expect, test } from 'vitest'
import {
  applyFormatters,
  CharacterFormatter,
  GraphemeLimitFormatter,
  LineLimitFormatter,
  MaxValueFormatter,
  RuneLimitFormatter,
  type TextInputFormatter,
} from './formatters'

/** `|` marks the caret after the edit. */
function edit(before: string, after: string, ...formatters: TextInputFormatter[]) {
  const result = applyFormatters(before, { text: after.replace('|', ''), caret: after.indexOf('|') }, formatters)
  return `${result.text.slice(0, result.caret)}|${result.text.slice(result.caret)}`
}

const digits = new CharacterFormatter(/\d/)

test.each<[string, string, string, string, TextInputFormatter[]]>([
  ['a paste at the end is cut', '一二', '一二三四五|', '一二三四|', [new GraphemeLimitFormatter(4)]],
  [
    'text after the caret is kept',
    '一二三四',
    '一新二三四'.replace('新', '新|'),
    '一|二三四',
    [new GraphemeLimitFormatter(4)],
  ],
  ['replacing text makes room for new text', '一二三四', '一甲乙丙|四', '一甲乙|四', [new GraphemeLimitFormatter(4)]],
  ['a text that is too long can shrink', '一二三四五六', '一二三四五|', '一二三四五|', [new GraphemeLimitFormatter(4)]],
  [
    'a text that is too long can be changed',
    '一二三四五六',
    '一二三四五七|',
    '一二三四五七|',
    [new GraphemeLimitFormatter(4)],
  ],
  [
    'a text that is too long cannot grow',
    '一二三四五六',
    '一二三四五六七|',
    '一二三四五六|',
    [new GraphemeLimitFormatter(4)],
  ],
  ['an emoji is one character', '', '👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧|', '👨‍👩‍👧👨‍👩‍👧|', [new GraphemeLimitFormatter(2)]],
  [
    'a text is cut to 250 code points without splitting an emoji',
    '',
    `${'😀'.repeat(300)}|`,
    `${'😀'.repeat(250)}|`,
    [new RuneLimitFormatter()],
  ],
  [
    'an eighth line is accepted',
    '\n'.repeat(6),
    `${'\n'.repeat(7)}|`,
    `${'\n'.repeat(7)}|`,
    [new LineLimitFormatter()],
  ],
  [
    'a ninth line is refused',
    `a${'\n'.repeat(7)}b`,
    `a\n|${'\n'.repeat(7)}b`,
    `a|${'\n'.repeat(7)}b`,
    [new LineLimitFormatter()],
  ],
  [
    'a stored text of ten lines can be shortened',
    '\n'.repeat(9),
    `${'\n'.repeat(8)}|`,
    `${'\n'.repeat(8)}|`,
    [new LineLimitFormatter()],
  ],
  ['a number above the maximum becomes the maximum', '12', '121|', '120|', [digits, new MaxValueFormatter(120)]],
  ['leading zeros are removed', '00', '007|', '7|', [digits, new MaxValueFormatter(120)]],
  ['a single zero is kept', '', '0|', '0|', [digits, new MaxValueFormatter(120)]],
  ['a number can be deleted', '1', '|', '|', [digits, new MaxValueFormatter(120)]],
  ['letters in a number are removed', '12', '1x|2', '1|2', [digits]],
  ['decimals are kept', '12.', '12.5|', '12.5|', [new MaxValueFormatter(120)]],
])('%s', (_, before, after, result, formatters) => {
  expect(edit(before, after, ...formatters)).toBe(result)
})

test('text that was deleted from a stored text above the limit can be typed again', () => {
  const type = (before: string, text: string, limit: TextInputFormatter, stored: string) =>
    applyFormatters(before, { text, caret: text.length }, [limit], stored).text
  expect(type('一二三', '一二三四五六七', new GraphemeLimitFormatter(2), '一二三四五')).toBe('一二三四五')
  expect(type('', '字'.repeat(400), new RuneLimitFormatter(), '字'.repeat(300))).toHaveLength(300)
  const lines = (count: number) => '\n'.repeat(count - 1)
  expect(type(lines(9), lines(10), new LineLimitFormatter(), lines(10))).toBe(lines(10))
  expect(type(lines(10), lines(11), new LineLimitFormatter(), lines(10))).toBe(lines(10))
})
