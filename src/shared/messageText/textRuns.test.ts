/*
 * Checks the functions that divide message text for display: into quotes and emphasis, into
 * actions in brackets, and into paragraphs. It also covers the removal of brackets, the
 * recognition of Markdown and the time for long runs of unclosed marks.
 */
import { expect, test } from 'vitest'
import { splitActionSegments } from '@/ui/text/actionSegments'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { looksLikeMarkdown, splitParagraphs, splitTextRuns, stripActionBrackets } from './textRuns'

/**
 * Marks each run with the first letter of its kind: p for plain, q for quote, e for emphasis.
 */
const draw = (text: string) => splitTextRuns(text).map((run) => `${run.kind[0]}:${run.text}`)

// An asterisk pairs with the next one on its line even across spaces, so `3 * 4，*` gives the
// emphasis ` 4，`. Quotes are taken whole, and asterisks inside them stay.
test.each([
  ['他说“走吧”然后', ['p:他说', 'q:“走吧”', 'p:然后']],
  ['他说“走吧，没人回答', ['p:他说“走吧，没人回答']],
  ['「一\n\n二」', ['p:「一\n\n二」']],
  ['""嗯"好', ['q:""嗯"', 'p:好']],
  ['*轻*和**重**', ['e:轻', 'p:和', 'e:重']],
  ['3 * 4，*一\n二*', ['p:3 ', 'e: 4，', 'p:一\n二*']],
  ['“他说*不*”', ['q:“他说*不*”']],
  ['', []],
])('finds quotes and emphasis in %j', (text, runs) => {
  expect(draw(text)).toEqual(runs)
})

test.each([
  ['你好（笑）再见', ['你好', '[（笑）]', '再见']],
  ['（他（轻声）说）', ['[（他（轻声）说）]']],
  ['（半角)之后', ['（半角)之后']],
  ['）先（a）(b)（没完', ['）先', '[（a）]', '[(b)]', '（没完']],
  ['', []],
])('finds the actions in brackets in %j', (text, segments) => {
  expect(splitActionSegments(text).map((it) => (it.isAction ? `[${it.text}]` : it.text))).toEqual(segments)
})

// The cut falls after the last newline of a blank stretch, so the joined pieces give back the
// text, and blank lines at the end open no empty paragraph.
test.each([
  ['一\n二\n\n\n三', ['一\n二\n\n\n', '三']],
  ['（他说\n\n走吧）\n\n好', ['（他说\n\n走吧）\n\n', '好']],
  ['一（笑）\n\n\n', ['一（笑）\n\n\n']],
])('splits %j into paragraphs', (text, paragraphs) => {
  expect(splitParagraphs(text).map((segments) => segments.map((it) => it.text).join(''))).toEqual(paragraphs)
})

test('brackets are removed only in pairs and only around text', () => {
  expect(['（转身）', '(走)', '（ ）', '（半)', '（'].map(stripActionBrackets)).toEqual([
    '转身',
    '走',
    '（ ）',
    '（半)',
    '（',
  ])
})

test('Markdown is distinguished from role play', () => {
  // Texts of up to 12 characters never count as Markdown: the first heading has exactly 12, the
  // second 13.
  expect(['# 一二三四五六七八九十', '# 一二三四五六七八九十一'].map(looksLikeMarkdown)).toEqual([false, true])
  expect(looksLikeMarkdown('第一行是普通的文字\n- 然后是一项')).toBe(true)
  // A list item needs a space after its asterisk, so an action at the start of a line isn't taken
  // for one.
  expect(looksLikeMarkdown('*轻轻地*看着你，什么也没有说。')).toBe(false)
})

// The limit covers all four readers together.
test.each(['（', '“', '*', '[', '\n', '| ', '<script '])(
  'a text with a hundred thousand %j is read in less than three seconds',
  (piece) => {
    const text = `x${piece.repeat(100_000)}x`
    const began = performance.now()
    for (const read of [splitTextRuns, splitParagraphs, looksLikeMarkdown, stripHtmlMarkup]) read(text)
    expect(performance.now() - began).toBeLessThan(3000)
  },
)
