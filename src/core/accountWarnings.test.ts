import { expect, test } from 'vitest'
import {
  findSafetyNotice,
  parseRestriction,
  parseSafetyNotice,
  restrictionFromEnvelope,
  restrictionFromStreamError,
} from './accountWarnings'

const END = new Date('2026-03-05T08:05:00Z')

test('the end of a suspension is read from seconds and from milliseconds', () => {
  const untilOf = (data: object) => parseRestriction(42910, data, 'null')?.suspendedUntil
  expect(untilOf({ suspended_until: END.getTime() / 1000 })).toEqual(END)
  expect(untilOf({ suspended_until: String(END.getTime()) })).toEqual(END)
  expect(untilOf({ suspended_until: 'abc', suspendedUntil: END.getTime() })).toEqual(END)
  expect(untilOf({ suspended_until: 0, suspendedUntil: END.getTime() })).toBeUndefined()
  expect(parseRestriction(42920, { suspended_until: END.getTime() }, '')).toEqual({
    kind: 'youthModeBlocked',
    message: '青少年模式下无法使用该功能',
    suspendedUntil: undefined,
    reason: '',
  })
})

test('a restriction is recognized in API answers and in stream errors', () => {
  expect(restrictionFromEnvelope({ code: '42910', message: ' 已暂停 ', data: { reason: '辱骂' } })).toMatchObject({
    kind: 'chatSuspended',
    message: '已暂停',
    reason: '辱骂',
  })
  expect(restrictionFromEnvelope({ code: 200, data: {} })).toBeUndefined()
  expect(restrictionFromEnvelope('42910')).toBeUndefined()
  const event = { code: 42910, suspended_until: END.getTime(), data: null }
  expect(restrictionFromStreamError(event)?.suspendedUntil).toEqual(END)
})

test('a safety notice gets default texts for what the service left out', () => {
  expect(parseSafetyNotice({ type: ' crisis ', show_emergency_contact: 'maybe', showEmergencyContact: 1 })).toEqual({
    type: 'crisis',
    title: '你并不孤单',
    text: '如果你正经历困难或有伤害自己的想法，请及时联系身边信任的人，或拨打心理援助热线寻求专业帮助。',
    hotline: '12356',
    showEmergencyContact: true,
  })
  expect(parseSafetyNotice({ type: 'MINOR', content: '早点睡' })).toMatchObject({ text: '早点睡', hotline: '' })
  expect(parseSafetyNotice({ type: 'CRISIS_LINE' })).toBeUndefined()
})

test('a safety notice is found in nested lists, but not in nested objects', () => {
  const carrier = { safety_notice: { type: 'MINOR' } }
  expect(findSafetyNotice([{ id: 1 }, [carrier]])?.type).toBe('minor')
  expect(findSafetyNotice({ reply: carrier })).toBeUndefined()
  expect(findSafetyNotice(undefined)).toBeUndefined()
})
