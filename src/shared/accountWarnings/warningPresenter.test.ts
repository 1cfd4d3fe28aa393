/*
 * Drives the presenter with a clock and sheets that the test controls, so that time windows and
 * open sheets can be checked without waiting. Each test presents warnings, closes or fails the
 * sheet, moves the clock and compares what was shown. The last test covers how errors are
 * recognized as restrictions.
 */
import { expect, test, vi } from 'vitest'
import { type ChatRestriction, parseRestriction, type SafetyNotice } from '@/core/accountWarnings'
import { ApiException } from '@/core/api'
import { isRestrictionError } from './restrictionError'
import { createWarningPresenter } from './warningPresenter'

const suspended = parseRestriction(42910, {}, '') as ChatRestriction
const youthMode = parseRestriction(42920, {}, '') as ChatRestriction

/**
 * A sheet stays open until `closeSheet` or `failSheet` settles its promise, and the clock stands
 * still until `pass` is called.
 */
function startPresenter() {
  let time = 0
  const shown: (ChatRestriction | SafetyNotice)[] = []
  const reminders: ChatRestriction[] = []
  const open: { close(): void; fail(error: Error): void }[] = []
  const show = (notice: ChatRestriction | SafetyNotice) => {
    shown.push(notice)
    return new Promise<void>((close, fail) => open.push({ close, fail }))
  }
  const remindOfRestriction = (restriction: ChatRestriction) => void reminders.push(restriction)
  const presenter = createWarningPresenter({ showRestriction: show, showSafety: show, remindOfRestriction }, () => time)
  return {
    presenter,
    shown,
    reminders,
    pass: (seconds: number) => {
      time += seconds * 1000
    },
    closeSheet: async () => {
      open.pop()?.close()
      // The presenter notices the closing in a promise callback, so the test has to yield before
      // the next warning.
      await Promise.resolve()
      await Promise.resolve()
    },
    failSheet: async () => {
      open.pop()?.fail(new TypeError('no page'))
      // A timer runs after the pending promise callbacks, so the failure has been logged and the
      // kind is free again.
      await new Promise((resolve) => setTimeout(resolve))
    },
  }
}

test('a restriction opens one sheet, and only a short reminder within the next 20 seconds', async () => {
  const { presenter, shown, reminders, pass, closeSheet } = startPresenter()
  presenter.presentRestriction(suspended)
  pass(25)
  // Past the 20 seconds, but the sheet is still open: both warnings are dropped without a
  // reminder, and youth mode isn't recorded as shown.
  presenter.presentRestriction(suspended)
  presenter.presentRestriction(youthMode)
  expect([shown, reminders]).toEqual([[suspended], []])
  await closeSheet()
  presenter.checkStreamRestriction({ code: 42920 })
  await closeSheet()
  presenter.presentRestriction(youthMode)
  expect([shown, reminders]).toEqual([[suspended, youthMode], [youthMode]])
  // Youth mode was shown at 25 s and it is now 45 s. An age of exactly 20 s is outside the window,
  // so a sheet opens again.
  pass(20)
  presenter.presentRestriction(youthMode)
  expect(shown).toHaveLength(3)
})

test('a notice that fails to open does not block the next one', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { presenter, shown, failSheet } = startPresenter()
  presenter.presentRestriction(suspended)
  await failSheet()
  // Uses the other kind because the failed one already counts as shown and would only cause a
  // reminder.
  presenter.presentRestriction(youthMode)
  expect(shown).toHaveLength(2)
  expect(warn).toHaveBeenCalledWith('[处罚提示] 展示失败: TypeError')
})

test('the same safety notice is shown again only after two minutes, and one with another text at once', async () => {
  const { presenter, shown, pass, closeSheet } = startPresenter()
  expect(presenter.handleSafetyEvent('message', { type: 'CRISIS' })).toBe(false)
  expect(presenter.handleSafetyEvent('safety_notice', { type: 'OTHER' })).toBe(true)
  expect(shown).toEqual([])
  expect(presenter.handleSafetyEvent('safety_notice', { safety_notice: { type: 'CRISIS' } })).toBe(true)
  await closeSheet()
  // The same notice in another wrapper has the same type, title and text, so it is suppressed. The
  // next one differs in its text and opens at once.
  presenter.handleSafetyEvent('safety_notice', { data: { type: 'CRISIS' } })
  presenter.handleSafetyEvent('safety_notice', { type: 'CRISIS', text: '我们很担心你' })
  expect(shown).toMatchObject([{ type: 'crisis' }, { text: '我们很担心你' }])
  await closeSheet()
  pass(120)
  presenter.handleSafetyEvent('safety_notice', { type: 'CRISIS' })
  expect(shown).toHaveLength(3)
})

test('an error is recognized as a restriction by the code in its body or by its own code', () => {
  expect(isRestrictionError(new ApiException('已暂停', 200, { code: 42910 }))).toBe(true)
  expect(isRestrictionError(new ApiException('已暂停', 42910, { suspended_until: 1 }))).toBe(true)
  // A code that belongs to no restriction doesn't count, and neither does a plain error, whatever
  // its message says.
  expect(isRestrictionError(new ApiException('能量不足', 40201, { code: 40201 }))).toBe(false)
  expect(isRestrictionError(new Error('42910'))).toBe(false)
})
