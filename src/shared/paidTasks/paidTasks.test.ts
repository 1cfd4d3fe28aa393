import { expect, test } from 'vitest'
import { RequestFailure } from '@/core/api'
import { isRefusal, outboxFor } from '../outbox'
import { askSubmission, type PaidTaskRecord, sendOrder } from '.'

interface Check extends PaidTaskRecord {
  readonly reportId: string
}

test('an order with a lost answer is repeated, unless the user already knows its result', async () => {
  const checks = outboxFor('check', { endsWithRefusal: true })
  const tasks = new Map<string, Check>()
  let losesAnswer = true
  const submit = async (id: string) => {
    const task = tasks.get(id) ?? { id, status: 'succeeded' as const, energyCost: 20, reportId: `report-${id}` }
    tasks.set(id, task)
    if (losesAnswer) throw new RequestFailure('timeout')
    return { task }
  }
  const order = (seenReport: string) =>
    sendOrder(checks, { place: '10001', key: 'ALBUM' }, submit, ({ reportId }) => reportId === seenReport)

  await expect(order('')).rejects.toThrow('没有收到结果，再点一次不会重复扣费')
  losesAnswer = false
  // the user hasn't seen the result of the lost order, so this repeats it
  const first = await order('')
  expect(tasks.size).toBe(1)

  losesAnswer = true
  await expect(order('')).rejects.toThrow()
  losesAnswer = false
  // the user has seen the result of the lost order meanwhile, so this is a new one
  const lost = [...tasks.values()][1]
  const second = await order(lost?.reportId ?? '')
  expect([tasks.size, second.task.id === first.task.id, second.task.id === lost?.id]).toEqual([3, false, false])
})

test('an answer without a task is not a refusal, because the order may have been paid for', async () => {
  const ask = (data: unknown) =>
    askSubmission('', Promise.resolve({ success: true, message: '', data } as never), () => 'task', '读不懂')
  expect(await ask({ task: {}, alreadyProcessed: 'true' })).toEqual({ task: 'task', alreadyProcessed: true })
  for (const data of [[], {}, null]) {
    const error = await ask(data).catch((error) => error)
    expect([error.message, isRefusal(error)]).toEqual(['读不懂', false])
  }
})
