/*
 * Tests the conversion of stored messages to plain text, its speed on hostile input, and the
 * labels and times of an export.
 */
import { expect, test } from 'vitest'
import { exportSpeakerLabel, formatExportTime, htmlToExportText } from '.'

// Entities are decoded once, so `&amp;lt;` becomes `&lt;` and not a bracket. Codes that aren't
// characters, such as 0 and 0xD800, stay as they were written.
test.each([
  ['<p>一</p><p>二</p>', '一\n二'],
  ['这是<b>重点</b>。', '这是 重点 。'],
  ['甲&nbsp;&nbsp;乙&#128512;&#0;&#xD800;&NBSP;', '甲 乙😀&#0;&#xD800;&NBSP;'],
  ['&lt;b&gt;可见&lt;/b&gt; &amp;lt;', '<b>可见</b> &lt;'],
  ['一\r\n \r\n\r\n\r二', '一\n\n二'],
  ['<style>p{}</style>字<script>alert(1)</script >后<!-- 注 -->', '字 后'],
  ['前<style>没有结尾 <p>字</p>', '前'],
  ['```html\n<div>卡片</div>\n```', '卡片'],
  ['```js\n1 < 2\n```', '```js\n1 < 2\n```'],
  ['3 < 5，也 > 2', '3 2'],
  ['我 < 你', '我 < 你'],
  ['<img src="a.png">', ''],
])('the message %j is exported as %j', (stored, text) => expect(htmlToExportText(stored)).toBe(text))

test('unclosed tags in long texts do not slow down the export', () => {
  // Repeats a piece up to about 200,000 characters: `<style` comes 33,333 times, without an end
  // that could stop a search early.
  const endless = ['<', '<style', '<script>', '<!--', '</p', '&#1', ' ', '```', '<style><'].map((piece) =>
    piece.repeat(200_000 / piece.length),
  )
  const start = performance.now()
  for (const text of endless) htmlToExportText(text)
  expect(performance.now() - start).toBeLessThan(2000)
})

test('speakers and times are formatted for the export', () => {
  // `giftanswer` has no label of its own, so it gets the agent's plain name.
  const labels = ['user', 'realSay', 'giftsay', 'giftanswer'].map((role) => exportSpeakerLabel(role, '沈砚'))
  expect(labels).toEqual(['我', '沈砚（真心话）', '我（送礼）', '沈砚'])
  expect([formatExportTime(new Date(2026, 0, 5, 9, 7)), formatExportTime(undefined)]).toEqual(['2026-01-05 09:07', ''])
})
