/*
 * Tests how unsaved changes of a form are merged with a form saved elsewhere, starting from the
 * state that both sides had. The cases cover plain fields and lists, saves whose answer got lost,
 * and changes kept on the device as text.
 */
import { expect, test } from 'vitest'
import { joinChanges, joinKept, replacesNews, replacesTexts, writeChanges } from './formChanges'

const HERE = '这里'
const THERE = '那边'

// Each row holds a title, the common state, the form here, the saved form and the expected result.
// Entries without an id are known by their content: in the row with two changed entries, the one
// from here counts as new, `b` is gone from the saved list and so dropped, and the one from there
// is appended.
test.each([
  ['a field that was only changed elsewhere', { name: 'a' }, { name: 'a' }, { name: THERE }, { name: THERE }],
  ['a field that was changed on both sides', { name: 'a' }, { name: HERE }, { name: THERE }, { name: HERE }],
  ['a field that was emptied here', { tag: 'a' }, { tag: undefined }, { tag: 'a' }, { tag: undefined }],
  ['an order that was only changed here', { list: [1, 2] }, { list: [2, 1] }, { list: [1, 2] }, { list: [2, 1] }],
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
    'two entries that were each changed on one side',
    { list: [{ text: 'a' }, { text: 'b' }] },
    { list: [{ text: HERE }, { text: 'b' }] },
    { list: [{ text: 'a' }, { text: THERE }] },
    { list: [{ text: HERE }, { text: THERE }] },
  ],
  [
    'an entry with an id that was changed in different fields',
    { list: [{ id: 1, name: 'a', role: 'a' }] },
    { list: [{ id: 1, name: HERE, role: 'a' }] },
    { list: [{ id: 1, name: 'a', role: THERE }] },
    { list: [{ id: 1, name: HERE, role: THERE }] },
  ],
  [
    'an entry that was changed here and removed elsewhere',
    { list: [{ id: 1, name: 'a' }] },
    { list: [{ id: 1, name: HERE }] },
    { list: [] },
    { list: [{ id: 1, name: HERE }] },
  ],
  [
    'an entry from here that was saved although its answer was lost',
    { list: [] },
    { list: [{ id: '', text: `${HERE}\n` }] },
    { list: [{ id: 7, text: HERE }, { text: THERE }] },
    { list: [{ id: '', text: `${HERE}\n` }, { text: THERE }] },
  ],
])('unsaved changes are merged with a newer saved form: %s', (_what, base, ours, theirs, joined) => {
  expect(joinChanges<object>(base, ours, theirs)).toEqual(joined)
})

test('a stored text only replaces news if its field was saved with another text since', () => {
  const kept = writeChanges({ name: 'a', tag: 'a' }, { name: HERE, tag: 'a' })
  // The first save only touches `tag`, which wasn't changed here; the second differs from the kept
  // name by a space, which the comparison trims.
  const replaced = [
    { name: 'a', tag: THERE },
    { name: `${HERE} `, tag: 'a' },
    { name: THERE, tag: 'a' },
  ]
  expect(replaced.map((now) => replacesNews(kept, now))).toEqual([false, false, true])
})

test('a change that was saved without an answer can be undone', () => {
  const base = { name: 'a', list: ['a'] }
  const sent = { name: HERE, list: ['a', HERE] }
  // What was sent has arrived, so it takes the place of `base`; the old values then count as
  // changes made here and win.
  expect(joinChanges(base, base, sent, sent)).toEqual(base)
  // what another device has changed since then stays
  const theirs = { name: THERE, list: ['a', HERE] }
  expect(joinChanges(base, base, theirs, sent)).toEqual({ name: THERE, list: ['a'] })
  const ours = { ...base, name: '后来' }
  // In the first case the saved name is the one sent from here; in the second it matches no known
  // value.
  expect([sent, theirs].map((now) => replacesTexts(base, ours, now, sent))).toEqual([false, true])
})

test('changes kept on the device are merged with what was saved elsewhere meanwhile', () => {
  const saved = { name: 'a', motto: 'a', list: ['a', 'b'] }
  const text = writeChanges(saved, { ...saved, name: HERE, list: ['b', HERE] })
  const latest = { name: THERE, motto: THERE, list: ['a', 'b', THERE] }
  // `motto` is left out because it wasn't changed here, and `a` stays removed although the other
  // side still has it.
  expect(joinKept(text, latest)).toEqual({ name: HERE, list: ['b', HERE, THERE] })
})
