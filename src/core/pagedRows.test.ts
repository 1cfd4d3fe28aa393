import { expect, test } from 'vitest'
import { pagedHolder } from './pagedHolder'
import { type Change, type ListPage, type Plan, rowRules } from './pagedRows'

const { takePages } = rowRules<string, undefined>((letter) => letter)
const from = (page: number) => ({ page, query: undefined, cursor: undefined })
const NOTHING = { rows: [], total: undefined, hasMore: false, next: undefined, hasMovedUp: false }
const TWO_PAGES = { ...NOTHING, rows: [...'abcdef'], hasMore: true, next: from(2) }

const more: Plan<undefined> = { from: from(2), pages: 1, replaces: 'none' }
const moreLookingBack: Plan<undefined> = { from: from(1), pages: 2, replaces: 'none' }
const refresh: Plan<undefined> = { from: from(0), pages: 1, replaces: 'all' }
const refreshWhole: Plan<undefined> = { from: from(0), pages: 2, replaces: 'all' }
const renew: Plan<undefined> = { from: from(0), pages: 1, replaces: 'first' }

/** Each row is a letter, each page a word; a full stop ends the list. */
const readPage = (word: string): ListPage<string> => ({
  items: [...word.replace('.', '')],
  hasMore: !word.endsWith('.'),
})
function take(
  known: typeof TWO_PAGES | typeof NOTHING,
  plan: Plan<undefined>,
  words: string,
  ...changes: Change<string>[]
) {
  const taken = takePages(known, plan, words.split(' ').map(readPage), changes)
  return taken ? `${taken.rows.join('')}${taken.hasMore ? '' : '.'} ${taken.next?.page}` : 'one more'
}

test.each([
  ['the next page', more, 'ghi', 'abcdefghi 3'],
  ['the last page', more, 'g.', 'abcdefg. 3'],
  ['nothing new', more, 'def', 'one more'],
  ['nothing new for the third time', more, 'def def def', 'abcdef. 5'],
  ['the page before the next one', moreLookingBack, 'efg', 'one more'],
  ['both', moreLookingBack, 'efg hij', 'abcdefghij 3'],
  ['the first page anew', refresh, 'xab', 'xab 1'],
  ['the first of all pages anew', refreshWhole, 'xab', 'one more'],
  ['all pages anew', refreshWhole, 'xab cde', 'xabcde 2'],
  ['new rows over a long list', renew, 'xab', 'xabcdef 2'],
  ['a row is gone', renew, 'acd', 'one more'],
  ['a row is gone, and the pages behind it', renew, 'acd efg', 'acdefg 2'],
  ['the list has become short', renew, 'ab.', 'ab. 1'],
])('%s', (_, plan, words, expected) => {
  expect(take(TWO_PAGES, plan, words)).toBe(expected)
})

test('a row that the user adds while the first page is on its way does not end the list', () => {
  expect(take(NOTHING, renew, 'abc', (rows) => ['n', ...rows])).toBe('nabc 1')
})

test('who scrolls on while somebody looks again quietly misses no row that has moved up', async () => {
  const asked: number[] = []
  const list = pagedHolder({
    load: async (page) => {
      asked.push(page)
      return readPage('abc def'.split(' ')[page] ?? '.')
    },
    keyOf: (letter) => letter,
  })
  await list.refresh()
  await list.edit((rows) => rows.slice(1))
  void list.renew({ quietly: true })
  await list.loadMore()
  expect(asked).toEqual([0, 0, 0, 1])
})
