import { expect, test } from 'vitest'
import { formatCompactCount } from './formatCompactCount'
import { countGraphemes, cutGraphemes, graphemes } from './graphemes'
import { reduceHtmlToText, stripHtmlMarkup } from './stripHtmlMarkup'

test('characters are counted and cut as users see them', () => {
  const family = '👨‍👩‍👧‍👦'
  expect(countGraphemes(`澜汀${family}，é\r\n`)).toBe(6)
  expect(graphemes(`a${family}`)).toEqual(['a', family])
  const mixed = `第1️⃣夜·e\u0301${family}\u0301好\r\n🇨🇳🇨🇳a\u0301b★c\u200d`
  expect(countGraphemes(mixed)).toBe(graphemes(mixed).length)
  expect(cutGraphemes(`${family}${family}b`, 2)).toBe(family + family)
  expect(cutGraphemes('一二三四', 3)).toBe('一二三')
  expect(cutGraphemes(family, 1)).toBe(family)
})

test.each([
  ['<p>A &amp;lt; B</p>', 'A < B'],
  ['<b>只有粗体</b>  ', '<b>只有粗体</b>  '],
  ['1 < 2', '1 < 2'],
  ['<DIV>你好<br/>\n世界<script>alert(1)</script ></DIV>&nbsp;', '你好 世界'],
  ['<style>p{}</style><title>x</title>&quot;好&quot;&#39;', '"好"\''],
])('the introduction %j is shown as %j', (html, text) => {
  expect(stripHtmlMarkup(html)).toBe(text)
})

test('a text known to be HTML loses every tag', () => {
  expect(reduceHtmlToText('<b>粗体</b> ')).toBe('粗体')
})

test.each([
  [999, '999'],
  [1000, '1.0k'],
  [9999, '10.0k'],
  [10000, '1.0w'],
  [123456, '12.3w'],
])('the count %i is shown as %s', (count, text) => {
  expect(formatCompactCount(count)).toBe(text)
})
