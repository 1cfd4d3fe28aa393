/*
 * Checks where `splitHtmlSegments` cuts a message into text and HTML cards. The tables cover
 * elements written directly in the text and fenced code blocks; the rest covers inline code and
 * the time for very long input.
 */
import { expect, test } from 'vitest'
import { splitHtmlSegments } from './htmlSegments'

/**
 * Puts HTML segments in square brackets, so that the tables can show kind and text in one string.
 */
const draw = (text: string) => splitHtmlSegments(text).map((it) => (it.isHtml ? `[${it.text}]` : it.text))

const fence = (language: string, body: string) => `\`\`\`${language}\n${body}\n\`\`\``

// One element that is never closed turns the whole message into text, even a closed one before it.
// The case with İ guards the positions: `toLowerCase` makes two code units of that letter, so a
// fully lowered copy would no longer line up with the message.
test.each([
  ['', ['']],
  ['  ', ['  ']],
  ['1 < 2 and <b>bold</b>', ['1 < 2 and <b>bold</b>']],
  ['Hi <div>a<div>b</div></div> bye', ['Hi ', '[<div>a<div>b</div></div>]', ' bye']],
  ['<div>a</div>\n\n<TABLE class="x"></TABLE>', ['[<div>a</div>\n<TABLE class="x"></TABLE>]']],
  ['<div>a</div> and <ul>open', ['<div>a</div> and <ul>open']],
  ['<style>a>b{}</style>', ['[<style>a>b{}</style>]']],
  ['<script>"<div>"</script>!', ['[<script>"<div>"</script>]', '!']],
  ['<divider>a</divider>', ['<divider>a</divider>']],
  ['İİ<div>ı</div>', ['İİ', '[<div>ı</div>]']],
])('finds the HTML elements in %j', (text, segments) => expect(draw(text)).toEqual(segments))

// A block without a language counts as HTML only if its body contains a word such as the start of
// a table tag.
test.each([
  [fence('html', '<i>a</i>'), ['[<i>a</i>]']],
  [fence(' HTM ', 'only words'), ['[only words]']],
  [fence('js', '<div>a</div>'), ['```js\n<div>a</div>\n```']],
  [fence('', '<TABLE></TABLE>').replaceAll('\n', '\r\n'), ['[<TABLE></TABLE>]']],
  [`${fence('js', '<div>')}<ul>a</ul>`, ['```js\n<div>\n```', '[<ul>a</ul>]']],
  [`早\n${fence('html', '<p>1</p>')}\n\n${fence('html', '<p>2</p>')}晚`, ['早\n', '[<p>1</p>]', '[<p>2</p>]', '晚']],
  ['```html\n<p>never closed</p>', ['```html\n<p>never closed</p>']],
])('finds the HTML code blocks in %j', (text, segments) => expect(draw(text)).toEqual(segments))

// A search that starts again at each piece would take quadratic time, which the limit of a second
// exposes.
test.each([
  ['unclosed tags', '<div '],
  ['nested elements', '<div>'],
  ['unclosed code fences', 'a```\n'],
  ['spaces after a code fence', '``` \t\t'],
])('a hundred thousand %s are read in less than a second', (_, piece) => {
  const began = performance.now()
  splitHtmlSegments(`<${piece.repeat(100_000)}`)
  expect(performance.now() - began).toBeLessThan(1000)
})

test('inline code stays in the text, even if it contains HTML', () => {
  for (const code of ['<div class="x">块</div>', '<ul><li>一</li></ul>', '<b>'])
    expect(splitHtmlSegments(`也可以写 \`${code}\`。`)).toHaveLength(1)
  expect(splitHtmlSegments('`a` <div>卡</div> `b`').map(({ isHtml }) => isHtml)).toEqual([false, true, false])
  // A lone backtick has no partner on its line, so it doesn't hide the card after it.
  expect(splitHtmlSegments('一个 ` 号 <div>卡</div>').map(({ isHtml }) => isHtml)).toEqual([false, true])
})
