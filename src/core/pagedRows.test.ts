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
  ['adds the next page', more, 'ghi', 'abcdefghi 3'],
  ['ends the list with the last page', more, 'g.', 'abcdefg. 3'],
  ['loads one more page if a page has nothing new', more, 'def', 'one more'],
  ['ends the list after three pages with nothing new', more, 'def def def', 'abcdef. 5'],
  ['loads the next page after the previous one was loaded again', moreLookingBack, 'efg', 'one more'],
  ['adds new rows from the previous page and the next one', moreLookingBack, 'efg hij', 'abcdefghij 3'],
  ['replaces all rows with the first page on a refresh', refresh, 'xab', 'xab 1'],
  ['loads the second page, too, on a refresh of the whole list', refreshWhole, 'xab', 'one more'],
  ['replaces all rows with both pages on a refresh of the whole list', refreshWhole, 'xab cde', 'xabcde 2'],
  ['puts new rows before the known ones on a renewal', renew, 'xab', 'xabcdef 2'],
  ['loads one more page on a renewal if a row is missing', renew, 'acd', 'one more'],
  ['removes a missing row on a renewal with two pages', renew, 'acd efg', 'acdefg 2'],
  ['shortens a list whose first page is now the last one', renew, 'ab.', 'ab. 1'],
])('%s', (_, plan, words, expected) => {
  expect(take(TWO_PAGES, plan, words)).toBe(expected)
})

test('a row that the user adds while the first page loads does not end the list', () => {
  expect(take(NOTHING, renew, 'abc', (rows) => ['n', ...rows])).toBe('nabc 1')
})

test('scrolling on during a quiet renewal loads the first page again, so that no row that moved up is missed', async () => {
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
