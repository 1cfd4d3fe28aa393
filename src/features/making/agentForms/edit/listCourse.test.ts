import { expect, test } from 'vitest'
import { joinLists } from '@/shared/formChanges'
import { advanceList, type EntryRules, findUnsaved, isToBeSaved, type ListNews, type SavedList } from './listCourse'

// entries are texts; one that ends with "…" is incomplete
const rules: EntryRules<string> = {
  wordsOf: (text) => ({ text }),
  isBegun: (text) => text !== '',
  isComplete: (text) => text !== '' && !text.endsWith('…'),
  unite: (first, more) => joinLists([], first, more, (text) => text),
}
const split = (text?: string) => (text === undefined ? undefined : text.split(' ').filter(Boolean))
const having = (list: string, base?: string, unheard?: string): SavedList<string> => ({
  list: split(list) ?? [],
  base: split(base),
  unheard: split(unheard),
})
const came = (latest: string): ListNews<string> => ({ what: 'came', latest: split(latest) ?? [] })
const returned = (list: string, base?: string): ListNews<string> => ({
  what: 'returned',
  unsaved: { list: split(list) ?? [], base: split(base) },
})

test.each<[string, SavedList<string>, ListNews<string>, SavedList<string>]>([
  ['the first list', having(''), came('a b'), having('a b', 'a b')],
  ['what was typed before it came goes behind', having('新'), came('a b'), having('a b 新', 'a b')],
  ['nobody has touched it here', having('a b', 'a b'), came('b a c'), having('b a c', 'b a c')],
  ['both sides have added something', having('a 这边', 'a'), came('a 那边'), having('a 这边 那边', 'a 那边')],
  ['what was removed there goes here, too', having('a b 这边', 'a b'), came('b'), having('b 这边', 'b')],
  ['a list without an answer has arrived', having('a b', 'a', 'a b'), came('a b'), having('a b', 'a b')],
  ['it has arrived, and was taken back since', having('a', 'a', 'a b'), came('a b'), having('a', 'a b')],
  ['it has not arrived yet', having('a b', 'a', 'a b'), came('a'), having('a b', 'a', 'a b')],

  [
    'words come back over the list that they were made from',
    having('a', 'a'),
    returned('a 新', 'a'),
    having('a 新', 'a'),
  ],
  ['another device has saved since', having('a 那边', 'a 那边'), returned('新', 'a'), having('新 那边', 'a 那边')],
  ['they had been typed without the list', having('a', 'a'), returned('新'), having('a 新', 'a')],
  ['the list can’t be loaded', having(''), returned('a 新', 'a'), having('a 新', 'a')],

  ['it goes out without what is half written', having('a 半…', ''), { what: 'sent' }, having('a 半…', '', 'a')],
  ['the service has taken it', having('a 半…', '', 'a'), { what: 'taken' }, having('a 半…', 'a')],
  ['the service has said no', having('a', '', 'a'), { what: 'refused' }, having('a', '')],
  ['its author gives it up', having('a b', 'a'), { what: 'dropped' }, having('a', 'a')],
])('%s', (_, before, news, after) => {
  expect(advanceList(before, news, rules)).toEqual(after)
})

test.each<[string, SavedList<string>, boolean, string | undefined]>([
  ['nothing', having('a', 'a'), false, undefined],
  ['a change', having('a b', 'a'), true, 'a b'],
  ['another order', having('b a', 'a b'), true, 'b a'],
  ['half an entry, which stays on the device', having('a 半…', 'a'), false, 'a 半…'],
  ['one that was taken back before the service had answered', having('a', 'a', 'a b'), true, undefined],
])('to be saved: %s', (_, now, goesOut, isKept) => {
  expect([isToBeSaved(now, rules), findUnsaved(now, rules)?.list]).toEqual([goesOut, split(isKept)])
})
