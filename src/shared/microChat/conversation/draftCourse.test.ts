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
  ['another device has written', '', [fetched('今晚', 7)], '今晚', undefined],
  ['something was typed before it came', '在吗', [fetched('今晚', 7)], '今晚\n在吗', undefined],
  ['the app had ended before the service had it', '', [{ what: 'recalled', kept }, fetched('', 0)], '今晚', '今晚'],
  ['the service had it all the same', '', [{ what: 'recalled', kept }, fetched('今晚', 5)], '今晚', '今晚'],
  ['an older one of this device', '', [{ what: 'recalled', kept: words('', 6, 0, [5]) }, fetched('今晚', 5)], '', ''],
  ['it was sent on top of that', '', [{ what: 'recalled', kept: words('', 9, 7) }, fetched('今晚', 7)], '', ''],
  ['another tab writes', '', [fetched('', 0), { what: 'otherTab', kept }], '今晚', '今晚'],
  ['both tabs write at once', '在吗', [fetched('', 0), { what: 'otherTab', kept }], '今晚\n在吗', '今晚'],
  ['the other tab was slower', '在吗', [typed(6), { what: 'otherTab', kept }], '在吗', '在吗'],
])('%s', (_what, before, news, input, unsaved) => {
  const end = news.reduce((now, one) => advanceDraft(now.draft, one, now.input), { draft: NO_DRAFT, input: before })
  expect([end.input, end.draft.unsaved?.content]).toEqual([input, unsaved])
})

test('what is typed during an upload is still to be saved, and what was lost on its way may have arrived', () => {
  const write = (draft: Draft, input: string, revision: number) => advanceDraft(draft, typed(revision), input).draft
  const first = write(NO_DRAFT, '今晚', 5)
  const sent = first.unsaved ?? expect.unreachable()
  const uploading = advanceDraft(first, { what: 'uploading', sent }, '今晚').draft
  const second = write(uploading, '今晚见', 6)
  expect(second.unsaved).toMatchObject({ content: '今晚见', seen: 5 })
  const left = (draft: Draft) => advanceDraft(draft, { what: 'uploaded', sent }, '').draft.unsaved?.content
  expect([left(uploading), left(second)]).toEqual([undefined, '今晚见'])
})
