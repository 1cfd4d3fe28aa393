/*
 * Tests how phone numbers are read, checked and masked, how the phone field cleans pasted text,
 * and how the countdown limits requests for codes. Fake timers control both the intervals and
 * `Date.now`, from which the countdown takes its remaining time, so a minute passes without
 * waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { applyFormatters } from '@/ui/form/formatters'
import { createCodeCountdown } from './codeCountdown'
import { phoneFormatters } from './phoneField'
import { isMainlandPhone, isValidSmsCode, maskPhone, normalizePhone } from './phoneNumber'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

// A bare 86 is only a country code if 13 characters are left without the separators. `86138000000`
// has 11, so it stays whole and fails because it doesn't begin with 1.
test.each([
  ['+86 138-0000（0001）', '13800000001'],
  ['0086 13800000001', '13800000001'],
  ['86 138 0000 0001', '13800000001'],
  ['86138000000', undefined],
  ['12800000001', undefined],
  ['1380000000', undefined],
  ['1380000000a', undefined],
])('the phone number "%s" is read as %s', (text, phone) => {
  expect(normalizePhone(text)).toBe(phone)
})

test('the account pages accept more phone numbers, and codes of 4 to 8 digits', () => {
  // Blanks are removed here but no country code, so the second number fails.
  expect(['120 0000 0001', '+8613800000001', '23800000001'].map(isMainlandPhone)).toEqual([true, false, false])
  expect([' 1234 ', '12345678', '123', '123456789'].map(isValidSmsCode)).toEqual([true, true, false, false])
  expect(['138 0000 0001', '1380'].map(maskPhone)).toEqual(['138****0001', '1380'])
})

test('a pasted phone number is cleaned before the field cuts it', () => {
  const paste = (before: string, text: string) =>
    applyFormatters(before, { text: before + text, caret: before.length + text.length }, phoneFormatters).text
  expect(paste('', '+86 138 0000 0001')).toBe('13800000001')
  // The whole text is no number, but the inserted part is one, so it replaces the 139.
  expect(paste('139', '+86 138 0000 0001')).toBe('13800000001')
  expect(paste('138', 'a0')).toBe('1380')
  // Typed one character at a time: the plus is removed at once, and `861` becomes `1`. So the
  // limit of eleven digits doesn't cut off the end of the number.
  expect([...'+8613800000001'].reduce(paste, '')).toBe('13800000001')
})

test('a double tap sends one code, and the next one can be sent after the countdown', async () => {
  const countdown = createCodeCountdown()
  const hide = countdown.show()
  const request = vi.fn(async () => 60)
  // The first call sets `sending` before it waits, so the second returns without a request. The
  // call after them is stopped by the 60 seconds that remain.
  await Promise.all([countdown.send(request), countdown.send(request)])
  await countdown.send(request)
  expect(request).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(countdown.state.get()).toEqual({ sending: false, remaining: 59 })

  hide()
  expect(vi.getTimerCount()).toBe(0)
  // Moves the clock without running timers, like a page that was hidden. With the second from
  // before, 41 of 60 seconds are over, so 19 remain.
  vi.setSystemTime(Date.now() + 40_000)
  countdown.show()
  expect(countdown.state.get().remaining).toBe(19)
  await vi.advanceTimersByTimeAsync(19_000)
  await countdown.send(request)
  expect(request).toHaveBeenCalledTimes(2)
})

test('no countdown starts if the code was not sent', async () => {
  const countdown = createCodeCountdown()
  countdown.show()
  await expect(countdown.send(() => Promise.reject(new Error('offline')))).rejects.toThrow('offline')
  await countdown.send(async () => undefined)
  await countdown.send(async () => 0)
  // A result of undefined or 0 ends the countdown at the moment it starts, so its first tick
  // clears the interval.
  expect(countdown.state.get()).toEqual({ sending: false, remaining: 0 })
  expect(vi.getTimerCount()).toBe(0)
})
