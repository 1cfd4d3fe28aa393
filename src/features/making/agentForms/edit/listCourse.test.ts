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
  ['an empty form takes over the list of the service', having(''), came('a b'), having('a b', 'a b')],
  [
    "entries that were typed before the service's list was loaded are put behind it",
    having('新'),
    came('a b'),
    having('a b 新', 'a b'),
  ],
  [
    'an unchanged list follows the changes of another device',
    having('a b', 'a b'),
    came('b a c'),
    having('b a c', 'b a c'),
  ],
  [
    'entries that were added here and on another device are both kept',
    having('a 这边', 'a'),
    came('a 那边'),
    having('a 这边 那边', 'a 那边'),
  ],
  [
    'an entry that was removed on another device is removed here, too',
    having('a b 这边', 'a b'),
    came('b'),
    having('b 这边', 'b'),
  ],
  [
    'a list that was sent without an answer counts as saved if the service has it',
    having('a b', 'a', 'a b'),
    came('a b'),
    having('a b', 'a b'),
  ],
  [
    'an entry that was sent without an answer and then removed stays removed',
    having('a', 'a', 'a b'),
    came('a b'),
    having('a', 'a b'),
  ],
  [
    'a list that was sent without an answer stays unsaved while the service has the old one',
    having('a b', 'a', 'a b'),
    came('a'),
    having('a b', 'a', 'a b'),
  ],

  [
    'restored changes replace the list that they were based on',
    having('a', 'a'),
    returned('a 新', 'a'),
    having('a 新', 'a'),
  ],
  [
    'restored changes are merged with what another device has saved since',
    having('a 那边', 'a 那边'),
    returned('新', 'a'),
    having('新 那边', 'a 那边'),
  ],
  [
    "restored entries that were typed before the service's list was loaded are put behind it",
    having('a', 'a'),
    returned('新'),
    having('a 新', 'a'),
  ],
  [
    "restored changes are shown if the service's list can't be loaded",
    having(''),
    returned('a 新', 'a'),
    having('a 新', 'a'),
  ],

  ['incomplete entries are not sent', having('a 半…', ''), { what: 'sent' }, having('a 半…', '', 'a')],
  [
    'a list that the service has saved is the new base',
    having('a 半…', '', 'a'),
    { what: 'taken' },
    having('a 半…', 'a'),
  ],
  [
    'a list that the service has refused stays in the form as unsaved',
    having('a', '', 'a'),
    { what: 'refused' },
    having('a', ''),
  ],
  ["discarding changes restores the service's list", having('a b', 'a'), { what: 'dropped' }, having('a', 'a')],
])('%s', (_, before, news, after) => {
  expect(advanceList(before, news, rules)).toEqual(after)
})

test.each<[string, SavedList<string>, boolean, string | undefined]>([
  ['an unchanged list is neither sent nor stored on the device', having('a', 'a'), false, undefined],
  ['a new entry is sent, and stored on the device', having('a b', 'a'), true, 'a b'],
  ['a new order is sent, and stored on the device', having('b a', 'a b'), true, 'b a'],
  ['an incomplete entry is only stored on the device', having('a 半…', 'a'), false, 'a 半…'],
  [
    'a list that was changed back before the service has answered is sent again',
    having('a', 'a', 'a b'),
    true,
    undefined,
  ],
])('%s', (_, now, goesOut, isKept) => {
  expect([isToBeSaved(now, rules), findUnsaved(now, rules)?.list]).toEqual([goesOut, split(isKept)])
})
