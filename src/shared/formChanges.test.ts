import { expect, test } from 'vitest'
import { joinChanges, joinKept, writeChanges } from './formChanges'

const HERE = '这里'
const THERE = '那边'

test.each([
  ['a field that only they changed', { name: 'a' }, { name: 'a' }, { name: THERE }, { name: THERE }],
  ['one that both changed', { name: 'a' }, { name: HERE }, { name: THERE }, { name: HERE }],
  ['one that was emptied here', { tag: 'a' }, { tag: undefined }, { tag: 'a' }, { tag: undefined }],
  ['an order that only we changed', { list: [1, 2] }, { list: [2, 1] }, { list: [1, 2] }, { list: [2, 1] }],
  [
    'entries that were added on both sides',
    { list: ['a'] },
    { list: ['a', HERE] },
    { list: ['a', THERE] },
    { list: ['a', HERE, THERE] },
  ],
  [
    'entries that were removed on both sides',
    { list: ['a', 'b', 'c'] },
    { list: ['b', 'c'] },
    { list: ['a', 'b'] },
    { list: ['b'] },
  ],
  [
    'an entry that we changed beside one that they changed',
    { list: [{ text: 'a' }, { text: 'b' }] },
    { list: [{ text: HERE }, { text: 'b' }] },
    { list: [{ text: 'a' }, { text: THERE }] },
    { list: [{ text: HERE }, { text: THERE }] },
  ],
  [
    'one with an id, of which each side changed something else',
    { list: [{ id: 1, name: 'a', role: 'a' }] },
    { list: [{ id: 1, name: HERE, role: 'a' }] },
    { list: [{ id: 1, name: 'a', role: THERE }] },
    { list: [{ id: 1, name: HERE, role: THERE }] },
  ],
  [
    'one with an id that they removed while we wrote on',
    { list: [{ id: 1, name: 'a' }] },
    { list: [{ id: 1, name: HERE }] },
    { list: [] },
    { list: [{ id: 1, name: HERE }] },
  ],
  [
    'an entry that had arrived from here without an answer',
    { list: [] },
    { list: [{ id: '', text: `${HERE}\n` }] },
    { list: [{ id: 7, text: HERE }, { text: THERE }] },
    { list: [{ id: '', text: `${HERE}\n` }, { text: THERE }] },
  ],
])('a form over what was saved elsewhere: %s', (_what, base, ours, theirs, joined) => {
  expect(joinChanges<object>(base, ours, theirs)).toEqual(joined)
})

test('what had arrived without an answer can be taken back', () => {
  const base = { name: 'a', list: ['a'] }
  const sent = { name: HERE, list: ['a', HERE] }
  expect(joinChanges(base, base, sent, sent)).toEqual(base)
  // what another device has changed since then stays
  const theirs = { name: THERE, list: ['a', HERE] }
  expect(joinChanges(base, base, theirs, sent)).toEqual({ name: THERE, list: ['a'] })
})

test('changes that waited on the device go over what another one has saved meanwhile', () => {
  const saved = { name: 'a', motto: 'a', list: ['a', 'b'] }
  const text = writeChanges(saved, { ...saved, name: HERE, list: ['b', HERE] })
  const latest = { name: THERE, motto: THERE, list: ['a', 'b', THERE] }
  expect(joinKept(text, latest)).toEqual({ name: HERE, list: ['b', HERE, THERE] })
})
