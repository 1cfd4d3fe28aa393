/*
 * Checks how answers of the service become saves, states, endings, stories and twists. The inputs
 * are deliberately incomplete or untidy: wrong types, blank texts, numbers as strings and values
 * outside their range. The expected results pin down the defaults, limits and filters of the
 * readers, and which parts survive when the state of an event is merged into a known one.
 */
import { expect, test } from 'vitest'
import { endingKindFor, endingReachLine, readEndingsSummary, readStoryDetail, readStoryEnding } from '@/shared/stories'
import { readStorySave, readStorySaves } from './storySave'
import { EMPTY_STATE, mergeStoryState, readStoryState } from './storyState'
import { findTwistKind } from './turns'

test('missing and invalid fields of a story save get default values', () => {
  // None of these answers has usable fields, so the reader must fill in its defaults instead of
  // throwing.
  for (const answer of [undefined, [], 'x'])
    expect(readStorySave(answer)).toMatchObject({ title: '未命名故事', storyType: 'OPEN', saveCount: 1, messages: [] })
  // The type has spaces and small letters, the count lies above the limit of 999, and the first
  // message isn't an object.
  const save = readStorySave({ story_type: ' card_game ', card_type: 'live', save_count: 5000, messages: [7, {}] })
  expect(save).toMatchObject({ storyType: 'CARD_GAME', cardType: 'LIVE', saveCount: 999 })
  // The 7 is dropped, while the empty object stays and becomes a line with default values.
  expect(save.messages).toMatchObject([{ senderType: 'CHARACTER', senderName: '角色', messageSource: 'CHAT' }])
})

test.each([
  ['no stats', { round: 3 }, undefined],
  ['no round limit', { stats: [] }, { maxRounds: 1, unlimitedRounds: true, roundUnit: '回合' }],
  ['a round limit of 0', { stats: [], max_rounds: 0 }, { maxRounds: 1, unlimitedRounds: false }],
  [
    'an unlimited number of rounds',
    { stats: [], max_rounds: 12, unlimited_rounds: 'TRUE', round_unit: 'null' },
    { unlimitedRounds: true },
  ],
])('reads the state of a game with %s', (_, game, expected) => {
  // Without a list of stats there is no game at all, even if a round is given. A missing round
  // limit means unlimited, but an explicit 0 becomes a limit of 1.
  const read = readStoryState({ game }).game
  if (expected) expect(read).toMatchObject(expected)
  else expect(read).toBeUndefined()
})

test('reads the affection, suggestions, ending and chapter of a turn, and skips empty entries', () => {
  const state = readStoryState({
    affection: [
      { model_id: 'a', value: 130 },
      { model_id: 'b', value: 24 },
      { model_id: 'c', value: 25 },
      { value: 9 },
    ],
    affection_changes: [
      { model_id: 'a', delta: 0 },
      { model_id: 'b', delta: '-2' },
    ],
    suggestions: [{ text: ' 去看看 ' }, { label: '看', text: ' ' }],
    ending: { kind: ' hidden ' },
    ending_rank: { percent: '37.5' },
    chapter_total: null,
  })
  // 130 is cut to 100. 24 lies just below the lowest threshold of 25, which itself already counts
  // as the next stage. The entry without an id is gone.
  expect(state.affection.map(({ value, stage }) => [value, stage])).toEqual([
    [100, '心意相通'],
    [24, '疏远'],
    [25, '熟悉'],
  ])
  // The change of 0 is left out, and the string "-2" is read as a number.
  expect(state.affectionChanges).toMatchObject([{ agentId: 'b', delta: -2 }])
  // A missing label is taken from the trimmed text. A suggestion with a label but a blank text is
  // dropped, since it would have nothing to send.
  expect(state.suggestions).toEqual([{ label: '去看看', text: '去看看' }])
  expect(state).toMatchObject({ ending: { kind: { mark: 'HIDE' } }, endingRank: { rank: 1, percent: 37.5 } })
  // The key chapter_total is present although its value is null, and its presence alone decides
  // hasChapterInfo.
  expect([state.chapterTotal, state.hasChapterInfo]).toEqual([undefined, true])
})

test('an event without chapters keeps the current chapter', () => {
  const chapters = { chapter: '初遇', chapter_number: 2, chapter_total: 5, affection: [{ model_id: 'a' }] }
  const known = readStoryState({ ...chapters, suggestions: [{ text: '走' }] })
  const merged = mergeStoryState(known, EMPTY_STATE)
  // The empty state has no chapter_total, so number and total stay. Suggestions belong to the
  // newest event and are replaced even by an empty list, unlike the affection.
  expect(merged).toMatchObject({ chapter: '初遇', chapterNumber: 2, chapterTotal: 5, suggestions: [] })
  expect(merged.affection).toHaveLength(1)
  // Number, total and titles change as a group. An event with only a total therefore clears the
  // old number 2 instead of mixing it with the new total.
  expect(mergeStoryState(known, readStoryState({ chapter_total: 6 })).chapterNumber).toBeUndefined()
})

test('reads the endings that players have reached, and describes how rare one is', () => {
  // Unknown and missing kinds both fall back to OPEN.
  expect([endingKindFor('HE').key, endingKindFor(undefined).key]).toEqual(['OPEN', 'OPEN'])
  expect(readStoryEnding({ title: '无类' })).toBeUndefined()
  const summary = readEndingsSummary({
    players: '12',
    endings: [{ kind: 'happy', players: 3 }, { kind: 'HAPPY', players: 5 }, { players: 1 }],
    mine: [{ kind: ' ' }, { kind: 'secret', title: ' ' }],
  })
  // Both spellings of "happy" share one key, and the later count of 5 replaces the 3 instead of
  // being added to it. The entry without a kind counts as OPEN.
  expect([...summary.playersByKind]).toEqual([
    ['HAPPY', 5],
    ['OPEN', 1],
  ])
  expect(summary).toMatchObject({ totalPlayers: 12, mine: [{ kind: { key: 'SECRET' } }] })
  const [ending] = summary.mine
  // The blank title gives way to the name of the kind, and the percentage is rounded to one
  // decimal.
  expect(ending && endingReachLine(ending, { rank: 2, percent: 33.333 })).toBe(
    '你是第 2 位走到「隐藏结局」的旅人，全站 33.3% 玩家到过这里',
  )
})

test('reads the chapters and characters of a story, and sorts its saves with the current one first', () => {
  const story = readStoryDetail({
    chapters: [{ title: ' ' }, { title: 'A', goal: ' b ' }],
    characters: [
      { model_id: 'storychar-1', model_introduction: '<p>' },
      { model_id: '7', model_introduction: '<style>p{}</style><p>小掌柜</p>' },
    ],
  })
  // The blank chapter title is skipped. The custom character's introduction stays plain text with
  // its "<p>", while the other one loses its tags and the content of its style element.
  expect(story).toMatchObject({
    chapters: ['A'],
    characters: [
      { isCustom: true, introduction: '<p>' },
      { isCustom: false, introduction: '小掌柜' },
    ],
  })
  const saves = readStorySaves([
    { conversation_id: 'old', create_time: '2026-01-01T00:00:00Z' },
    { conversation_id: 'new', create_time: '2026-01-01T00:00:00Z', update_time: '2026-02-01T00:00:00Z' },
    { conversation_id: 'mine', current: '1' },
    { save_name: '没有编号' },
  ])
  // "mine" leads without any time because it is current. "old" is ordered by its creation time, as
  // it has no update time, and the entry without an id is dropped.
  expect(saves.map(({ conversationId }) => conversationId)).toEqual(['mine', 'new', 'old'])
})

// A twist needs the opening mark, a known label and the closing bracket. The text after the
// bracket is ignored, and the id "visitor" doesn't work in place of the label.
test.each([
  ['【剧情转折·意外来客】一个', 'visitor'],
  ['【剧情转折·visitor】', undefined],
  ['【剧情转折·意外来客', undefined],
  ['意外来客】', undefined],
])('the plot twist in "%s" is %s', (content, id) => expect(findTwistKind(content)?.id).toBe(id))
