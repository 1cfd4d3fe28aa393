import { expect, test } from 'vitest'
import { ApiException, PhoneBindRequiredError } from '@/core/api'
import { createReport } from './report'

test('a report needs a reason, and the reason "other" needs a description', async () => {
  const sent: unknown[] = []
  const report = createReport('agent 1', async (...given) => sent.push(given))
  expect(await report.send()).toBe(false)
  expect(report.get().error).toBe('请选择举报原因')
  report.choose('OTHER')
  expect(report.get().error).toBeUndefined()
  report.describe('  ')
  expect(await report.send()).toBe(false)
  expect(report.get().error).toBe('请补充具体问题')
  report.choose('SPAM')
  expect(await report.send()).toBe(true)
  expect(sent).toEqual([['SPAM', undefined]])
})

test('a report is sent only once at a time, and keeps its content after a failure', async () => {
  let fail = (_error: Error) => {}
  let count = 0
  const report = createReport('agent 1', () => {
    count++
    return new Promise((_, reject) => {
      fail = reject
    })
  })
  report.choose('FRAUD')
  report.describe('骗我转账')
  const sending = report.send()
  report.choose('SPAM')
  expect(await report.send()).toBe(false)
  fail(new ApiException('  '))
  expect(await sending).toBe(false)
  expect(count).toBe(1)
  expect(report.get()).toEqual({
    reason: 'FRAUD',
    description: '骗我转账',
    submitting: false,
    error: '举报提交失败，请稍后重试',
  })
})

test('a report that requires a phone number shows no error of its own', async () => {
  const report = createReport('agent 2', () => Promise.reject(new PhoneBindRequiredError('请先绑定')))
  report.choose('SPAM')
  expect([await report.send(), report.get().error, report.get().submitting]).toEqual([false, undefined, false])
})

test('the reason and description of a report are kept after a failure, until the report has been sent', async () => {
  const open = (send = async () => {}) => createReport('post 7', send)
  const report = open(() => Promise.reject(new ApiException('稍等')))
  report.choose('FRAUD')
  report.describe('先要了定金，然后不见了')
  expect(await report.send()).toBe(false)
  const next = open()
  expect(next.get()).toMatchObject({ reason: 'FRAUD', description: '先要了定金，然后不见了' })
  expect([await next.send(), open().get().description]).toEqual([true, ''])
})
