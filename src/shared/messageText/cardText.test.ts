/*
 * Checks how messages with HTML cards turn into plain text: whole messages through `readCardText`,
 * and list previews, which may end inside a card, through `readCardPreview`.
 */
import { expect, test } from 'vitest'
import { readCardPreview, readCardText } from './cardText'

test.each([
  ['1 < 2，<b>重</b>\n第二行', '1 < 2，<b>重</b>\n第二行'],
  ['看：\n```html\n<div><p>好感 +1</p><p>心情：晴</p></div>\n```\n再见', '看：\n好感 +1\n心情：晴\n\n再见'],
  ['<style>p{\ncolor:red}</style><table><tr><td>一&amp;二</td></tr></table>', '一&二'],
])('the text of the message %j is %j', (text, words) => {
  expect(readCardText(text)).toBe(words)
})

// `我 <3 你` stays whole because a digit can't begin a tag; `closeOpenHtml` would cut the text at
// that sign.
test.each([
  ['<div style="padding:18px"><b>便签</b><br>（把杯', '便签\n（把杯'],
  ['看：<div style="padd', '看：'],
  ['<style>p{color:r', ''],
  ['我 <3 你', '我 <3 你'],
  ['## 今晚\n- **先**吃饭，*再*看 [这个](https://a.b/c)\n> `好`', '今晚\n先吃饭，再看 这个\n好'],
  ['（笑）-3 度，2 * 3', '（笑）-3 度，2 * 3'],
])('the preview of the message %j is %j', (text, words) => {
  expect(readCardPreview(text)).toBe(words)
})
