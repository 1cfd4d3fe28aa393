import { afterEach, expect, test, vi } from 'vitest'
import { setBrowserForm } from '@/platform/host'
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
afterEach(() =>
  setBrowserForm('com.tidewell/calendar', () => {
    throw new Error('no host')
  }),
)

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
  setBrowserForm('com.tidewell/calendar', call)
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
  setBrowserForm('com.tidewell/calendar', (_, args) => !(args as { skipUi: boolean }).skipUi)
  expect(await setAlarm(reminder)).toBe('opened')
})
