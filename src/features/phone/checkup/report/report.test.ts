/*
 * Checks how report payloads are read: bills, visits, memos, threads, durations and the location
 * map. The tests call the reading functions directly and render nothing. Many inputs are malformed
 * on purpose, because a bad entry must be skipped or get a default instead of breaking the report.
 */
import { expect, test } from 'vitest'
import { readDay } from '../locationMap/day'
import { parseBillAmount, readBills } from './billAmounts'
import { layOutMemos } from './memoColumns'
import { describeMinutes } from './ScreenTime'
import { readThread } from './Threads'
import { groupVisits } from './visits'

// Only a leading plus makes an amount positive, so "+-5" is 5 and "36.5" is an expense. A comma
// counts as a separator only before three digits, so "1,2" stops after the 1.
test.each([
  ['-28.00', -28],
  ['+500', 500],
  ['36.5', -36.5],
  ['+-5', 5],
  ['-1,299.00', -1299],
  ['+12,345,678.9', 12_345_678.9],
  ['1,2', -1],
  ['免费', undefined],
])('reads the amount "%s" of a bill as %s', (text, amount) => expect(parseBillAmount(text)).toBe(amount))

test('adds up expenses and income separately', () => {
  // The expenses are 28 + 36.5 + 7 = 71.50. The number 7 is read like the text "7", and the amount
  // without digits adds nothing.
  const rows = ['-28.00', '+500', '36.5', '免费', 7].map((trailing) => ({ trailing }))
  // 'odd' is not an object, so it is left out of the rows.
  expect(readBills({ rows: [...rows, 'odd'] })).toMatchObject({ spent: '71.50', earned: '500.00' })
  expect(readBills({ rows: 'none' }).bills).toEqual([])
})

test('groups visits by the time of day, in the order in which they come', () => {
  // The last three have no whole number before the first colon, so they end up in the group '更早'.
  // 00:15 and 5:59 share a group, because only the hour counts.
  const times = ['21:00', '08:00', '22:00', '00:15', '5:59', '12:30', '昨天 21:30', '', '晚上9点']
  const groups = groupVisits({ entries: times.map((time) => ({ time })) })
  expect([...groups].map(([name, visits]) => [name, visits.length])).toEqual([
    ['晚上', 2],
    ['上午', 1],
    ['凌晨', 2],
    ['下午', 1],
    ['更早', 3],
  ])
})

test('pinned memos come first, and all memos alternate between two columns', () => {
  const notes = ['1', '2', '3', '4', '5'].map((title) => ({ title, pinned: title === '3' || title === '5' }))
  const columns = layOutMemos({ notes })
  expect(columns.map((memos) => memos.map(({ title }) => title))).toEqual([
    ['3', '1', '4'],
    ['5', '2'],
  ])
  expect(columns[0].map(({ paper }) => paper)).toEqual([0, 2, 0])
})

test("recognizes the agent's own messages by either of two fields", () => {
  // The count arrives as text, and the 3 among the messages is dropped because it is not an
  // object.
  const { messages, unread } = readThread({
    unread: '12',
    messages: [{ content: '在吗', from: 'self' }, { text: '在', sender: 'other' }, 3],
  })
  expect([unread, messages.map(({ text, isOwn }) => [text, isOwn])]).toEqual([
    12,
    [
      ['在吗', true],
      ['在', false],
    ],
  ])
})

test('formats minutes as hours and minutes', () =>
  expect([59, 60, 125].map(describeMinutes)).toEqual(['59 分钟', '1小时0分', '2小时5分']))

const readPayload = (payload: object) => readDay({ id: '1', avatarUrl: '', payload: payload as never })

test('reads the places and routes of a day, and uses a real map only if its coordinates are numbers', () => {
  // The map needs the boolean true and numeric coordinates. Texts such as 'true' or '30' don't
  // count.
  const center = { centerLat: 30, centerLon: 104 }
  expect(readPayload({ hasRealMap: true, ...center }).track.center).toEqual([30, 104])
  expect(readPayload({ hasRealMap: 'true', ...center }).track.center).toBeUndefined()
  expect(readPayload({ hasRealMap: true, ...center, centerLat: '30' }).track.center).toBeUndefined()

  // x may be a text with spaces, but lat may not: the first place gets x 0.5 and no coordinates.
  // The second has no x and gets 0.5 as the default.
  const places = [
    { name: '家', x: ' 0.5 ', y: 0.1, lat: '30', lon: 104 },
    { name: '书店', category: '书店', stayMinutes: '60.7', lat: 30, lon: 104 },
  ]
  const day = readPayload({
    places,
    routePoints: [
      { x: 1, y: '左' },
      { x: 0, y: 1 },
    ],
    roads: ['', ' 和平路 '],
  })
  expect(day).toMatchObject({ place: '书店', detail: '书店 · 停留 60 分钟', updatedAt: '刚刚', city: '' })
  expect(day.track).toMatchObject({
    route: [{ x: 0, y: 1 }],
    roads: ['和平路'],
    places: [
      { isInTown: true, x: 0.5, at: undefined },
      { isInTown: false, x: 0.5, at: [30, 104] },
    ],
  })
  expect(readPayload({}).place).toBe('当前位置')
})
