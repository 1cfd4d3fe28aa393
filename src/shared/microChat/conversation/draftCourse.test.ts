import { expect, test } from 'vitest'
import { advanceDraft, type Draft, type DraftNews, NO_DRAFT, type UnsavedDraft } from './draftCourse'

const words = (content: string, clientRevision: number, seen = 0, over: number[] = []): UnsavedDraft => {
  return { content, clientRevision, seen, over }
}
const kept = words('今晚', 5)
const fetched = (content: string, clientRevision: number): DraftNews => {
  return { what: 'fetched', stored: { content, clientRevision } }
}
const typed = (revision: number): DraftNews => ({ what: 'typed', revision })

test.each<[what: string, typed: string, news: DraftNews[], input: string, unsaved: string | undefined]>([
  ['takes over a draft from another device', '', [fetched('今晚', 7)], '今晚', undefined],
  [
    'puts the saved draft before text that was typed while it loaded',
    '在吗',
    [fetched('今晚', 7)],
    '今晚\n在吗',
    undefined,
  ],
  [
    'restores a draft that had not reached the service when the app ended',
    '',
    [{ what: 'recalled', kept }, fetched('', 0)],
    '今晚',
    '今晚',
  ],
  [
    'restores a draft only once if the service has it, too',
    '',
    [{ what: 'recalled', kept }, fetched('今晚', 5)],
    '今晚',
    '今晚',
  ],
  [
    'ignores a draft that this device has emptied since',
    '',
    [{ what: 'recalled', kept: words('', 6, 0, [5]) }, fetched('今晚', 5)],
    '',
    '',
  ],
  [
    'ignores a draft that was sent since',
    '',
    [{ what: 'recalled', kept: words('', 9, 7) }, fetched('今晚', 7)],
    '',
    '',
  ],
  ['takes over a draft from another tab', '', [fetched('', 0), { what: 'otherTab', kept }], '今晚', '今晚'],
  [
    'joins the drafts of two tabs that write at the same time',
    '在吗',
    [fetched('', 0), { what: 'otherTab', kept }],
    '今晚\n在吗',
    '今晚',
  ],
  ['ignores an older draft from another tab', '在吗', [typed(6), { what: 'otherTab', kept }], '在吗', '在吗'],
])('%s', (_what, before, news, input, unsaved) => {
  const end = news.reduce((now, one) => advanceDraft(now.draft, one, now.input), { draft: NO_DRAFT, input: before })
  expect([end.input, end.draft.unsaved?.content]).toEqual([input, unsaved])
})

test('text that is typed while a draft is being uploaded still has to be saved', () => {
  const write = (draft: Draft, input: string, revision: number) => advanceDraft(draft, typed(revision), input).draft
  const first = write(NO_DRAFT, '今晚', 5)
  const sent = first.unsaved ?? expect.unreachable()
  const uploading = advanceDraft(first, { what: 'uploading', sent }, '今晚').draft
  const second = write(uploading, '今晚见', 6)
  expect(second.unsaved).toMatchObject({ content: '今晚见', seen: 5 })
  const left = (draft: Draft) => advanceDraft(draft, { what: 'uploaded', sent }, '').draft.unsaved?.content
  expect([left(uploading), left(second)]).toEqual([undefined, '今晚见'])
})
