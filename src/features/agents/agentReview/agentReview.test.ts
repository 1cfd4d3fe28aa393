import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { snackSlot } from '@/ui/feedback/slots'
import { readReviewRecords } from './reviewRecords'
import { appealPlace, createReviewResults } from './reviewResults'

const app = runTestService()
beforeEach(() => snackSlot.clear())

test('rejections are listed newest first, each with the last appeal that followed it', () => {
  const records = readReviewRecords([
    { type: 'reject', order: '2', content: '头像不合适' },
    { type: 'appeal', order: 3, content: '已经换了' },
    { type: 'appeal', order: 5, content: '已经换了，请看第二张', create_time: '2026-03-07 09:05:00' },
    { type: 'reject', order: 1, id: 71, content: 'AI审核未通过：名字里有广告' },
    { type: 'appeal', content: '前面没有拒绝' },
    { type: 'note', order: 4 },
    'x',
  ])
  expect(records).toMatchObject([
    { id: 'review_002', attempt: 2, reason: '头像不合适', appeal: '已经换了，请看第二张', reviewer: '人工审核员' },
    { id: '71', attempt: 1, reason: '名字里有广告', appeal: '', reviewer: 'AI 自动审核' },
  ])
  expect(records[0]?.appealedAt).toEqual(new Date(2026, 2, 7, 9, 5))
})

test('rejections are sorted by their time, even if their order numbers run the other way', () => {
  const at = (day: number) => `2026-03-0${day} 09:05:00`
  const records = readReviewRecords([
    { type: 'appeal', order: 1, content: '已经改了', create_time: at(3) },
    { type: 'reject', order: 2, content: '新', create_time: at(2) },
    { type: 'reject', order: 3, content: '旧', create_time: at(1) },
  ])
  expect(records).toMatchObject([
    { reason: '新', appeal: '已经改了', attempt: 2 },
    { reason: '旧', appeal: '', attempt: 1 },
  ])
})

test('an appeal counts as sent if only its answer gets lost, and is not sent twice', async () => {
  const agent = [...app.service.state.agents.values()].find(({ status }) => status === 'REJECTED')
  const results = createReviewResults(agent?.id ?? '')
  await expect.poll(() => results.records.state.get().value?.length).toBeGreaterThan(0)
  app.service.faults.add({ path: '/model/submitAudit', times: 1, loseAnswer: true })
  expect(await results.appeal('它只是一条渡船')).toBe(true)
  expect(app.service.seen.filter(({ path }) => path === '/model/submitAudit')).toHaveLength(1)
})

test('the text of an appeal is kept until the service accepts it, even when the page is opened again', async () => {
  const agent = [...app.service.state.agents.values()].find(({ status }) => status === 'REJECTED')
  const results = createReviewResults(agent?.id ?? '')
  await expect.poll(() => results.records.state.get().value?.length).toBeGreaterThan(0)
  app.service.faults.add({ path: '/model/submitAudit', times: 1, refuse: { code: 500, message: '审核员都在忙' } })
  const place = appealPlace(agent?.id ?? '')
  unsavedTexts.keep(place, '它只是一条渡船')
  expect([await results.appeal('它只是一条渡船'), snackSlot.get()?.text]).toEqual([false, '审核员都在忙'])

  const again = createReviewResults(agent?.id ?? '')
  expect(unsavedTexts.read(place)).toBe('它只是一条渡船')
  app.service.faults.add({ path: '/model/getAuditList', refuse: { code: 500 } })
  expect(await Promise.all([again.appeal('它只是一条渡船'), again.appeal('它只是一条渡船')])).toEqual([true, false])
  expect(unsavedTexts.read(place)).toBeUndefined()
})
