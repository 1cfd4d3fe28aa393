import { afterEach, expect, test, vi } from 'vitest'
import { writeCalendarFile } from '@/platform/calendarFile'
import { addCalendarEvent, setAlarm } from '@/platform/phoneReminders'

const reminder = { title: '复诊', note: '带病历', time: new Date(2026, 4, 1, 8, 30) }
afterEach(() => vi.unstubAllGlobals())

/** Simulates the Android host. */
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
  ['is created directly with permission', { hasPermission: true, insertEvent: true }, 'created'],
  [
    'opens in the calendar without permission',
    { requestPermission: true, insertEvent: true, openEventEditor: true },
    'opened',
  ],
  [
    'opens in the calendar if creating it fails',
    { hasPermission: true, insertEvent: 1, openEventEditor: true },
    'opened',
  ],
  ['fails if the phone has no calendar', {}, 'failed'],
])('a calendar event %s', async (_, answers, outcome) => {
  const call = vi.fn((method: string) => (answers as Record<string, unknown>)[method])
  answerAsHost(call)
  expect(await addCalendarEvent(reminder)).toBe(outcome)
  expect(call.mock.calls.some(([method]) => method === 'requestPermission')).toBe(!('hasPermission' in answers))
  const begin = reminder.time.getTime()
  if ('hasPermission' in answers)
    expect(call).toHaveBeenCalledWith('insertEvent', {
      title: '复诊',
      description: '带病历',
      begin,
      end: begin + 3_600_000,
    })
})

test("an alarm that can't be set silently opens in the clock app", async () => {
  answerAsHost((_, { skipUi }) => !skipUi)
  expect(await setAlarm(reminder)).toBe('opened')
})

test('a calendar file escapes special characters, and its lines have at most 75 bytes', () => {
  const title = '复诊; 带上病历,\n还有医保卡。'.repeat(3)
  const begin = Date.UTC(2026, 4, 1, 0, 30)
  const file = writeCalendarFile({ title, description: '', begin, end: begin + 3_600_000 })
  const lines = file.split('\r\n')
  expect(Math.max(...lines.map((line) => new TextEncoder().encode(line).length))).toBeLessThanOrEqual(75)
  const whole = file.replaceAll('\r\n ', '').split('\r\n')
  expect(whole).toContain('DTSTART:20260501T003000Z')
  expect(whole).toContain(`SUMMARY:${'复诊\\; 带上病历\\,\\n还有医保卡。'.repeat(3)}`)
})
