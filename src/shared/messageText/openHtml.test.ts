/*
 * Feeds each beginning of a message through `closeOpenHtml` and then `splitHtmlSegments`, as if it
 * were arriving character by character.
 */
import { expect, test } from 'vitest'
import { closeOpenHtml, splitHtmlSegments } from '.'

test('a card that is still being written is shown as a card from its first tag on', () => {
  const text = '你看。\n<style>.a{}</style>\n<div class="a"><div>雨</div><p>停了</p></div>\n\n好吗？'
  const kinds = Array.from({ length: text.length + 1 }, (_, end) =>
    splitHtmlSegments(closeOpenHtml(text.slice(0, end)))
      .map(({ text: piece, isHtml }) => {
        // The set of kinds below forgets repeats, so this is what catches a card that falls back
        // to text.
        expect(isHtml || !piece.includes('<')).toBe(true)
        return isHtml ? 'card' : 'words'
      })
      .join(),
  )
  expect([...new Set(kinds)]).toEqual(['words', 'words,card', 'words,card,words'])
  expect(splitHtmlSegments(closeOpenHtml('```html\n<div>雨'))[0]?.isHtml).toBe(true)
})
