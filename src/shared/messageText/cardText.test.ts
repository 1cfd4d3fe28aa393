import { expect, test } from 'vitest'
import { readCardText } from './cardText'

test.each([
  ['1 < 2，<b>重</b>\n第二行', '1 < 2，<b>重</b>\n第二行'],
  ['看：\n```html\n<div><p>好感 +1</p><p>心情：晴</p></div>\n```\n再见', '看：\n好感 +1\n心情：晴\n\n再见'],
  ['<style>p{\ncolor:red}</style><table><tr><td>一&amp;二</td></tr></table>', '一&二'],
])('%j', (text, words) => {
  expect(readCardText(text)).toBe(words)
})
