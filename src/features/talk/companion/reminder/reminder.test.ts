import { afterEach, expect, test, vi } from 'vitest'
import { writeCalendarFile } from '@/platform/calendarFile'
import { addCalendarEvent, setAlarm } from '@/platform/phoneReminders'
import { parseReminderEntry, reminderTimeLabel } from './reminderEntry'

test('reads a reminder, or leaves the message as it is', () => {
  const read = (object: object) => parseReminderEntry(JSON.stringify(object))
  const time = '2026-05-01 08:05'
  expect(read({ kind: 'alarm', time, title: ' 起床 ' })).toEqual({
    kind: 'alarm',
    title: '起床',
    time: new Date(2026, 4, 1, 8, 5),
    note: '',
  })
  for (const other of [{ kind: 'Alarm', time }, { kind: 'event', time: '明天' }, { kind: 'event' }, []])
    expect(read(other)).toBeUndefined()
  expect(parseReminderEntry('记得吃饭')).toBeUndefined()
})

test('names near days', () => {
  const now = new Date(2026, 11, 30, 23, 50)
  const label = (day: number, hour = 7) => reminderTimeLabel(new Date(2026, 11, day, hour, 5), now)
  expect([30, 31, 32, 33, 29].map((day) => label(day))).toEqual([
    '今天 07:05',
    '明天 07:05',
    '后天 07:05',
    '1月2日 07:05',
    '12月29日 07:05',
  ])
})

const reminder = { title: '复诊', note: '带病历', time: new Date(2026, 4, 1, 8, 30) }
afterEach(() => vi.unstubAllGlobals())

/** The phone's app around this one. */
function answerAsHost(answer: (method: string, args: { skipUi?: boolean }) => unknown) {
  const port = {
    onmessage: (_: { data: string }) => {},
    postMessage(text: string) {
      const { id, method, args } = JSON.parse(text)
      queueMicrotask(() => receive({ data: JSON.stringify({ id, result: answer(method, args) }) }))
    },
  }
  vi.stubGlobal('window', { tidewellHost: Object.assign(port, { onmessage: null }) })
  const receive = (event: { data: string }) => port.onmessage(event)
}

test.each([
  ['writes it itself when it may', { hasPermission: true, insertEvent: true }, 'created'],
  ['asks for the permission once', { requestPermission: true, insertEvent: true, openEventEditor: true }, 'opened'],
  [
    'leaves it to the calendar when writing fails',
    { hasPermission: true, insertEvent: 1, openEventEditor: true },
    'opened',
  ],
  ['gives up where there is none', {}, 'failed'],
])('an event: %s', async (_, answers, outcome) => {
  const call = vi.fn((method: string) => (answers as Record<string, unknown>)[method])
  answerAsHost(call)
  expect(await addCalendarEvent(reminder)).toBe(outcome)
  const begin = reminder.time.getTime()
  if ('hasPermission' in answers)
    expect(call).toHaveBeenCalledWith('insertEvent', {
      title: '复诊',
      description: '带病历',
      begin,
      end: begin + 3_600_000,
    })
})

test('an alarm is set silently, or else shown in the clock', async () => {
  answerAsHost((_, { skipUi }) => !skipUi)
  expect(await setAlarm(reminder)).toBe('opened')
})

test('a calendar file holds what people wrote, in lines that every calendar reads', () => {
  const title = '复诊; 带上病历,\n还有医保卡。'.repeat(3)
  const begin = Date.UTC(2026, 4, 1, 0, 30)
  const file = writeCalendarFile({ title, description: '', begin, end: begin + 3_600_000 })
  const lines = file.split('\r\n')
  expect(Math.max(...lines.map((line) => new TextEncoder().encode(line).length))).toBeLessThanOrEqual(75)
  const whole = file.replaceAll('\r\n ', '').split('\r\n')
  expect(whole).toContain('DTSTART:20260501T003000Z')
  expect(whole).toContain(`SUMMARY:${'复诊\\; 带上病历\\,\\n还有医保卡。'.repeat(3)}`)
})
