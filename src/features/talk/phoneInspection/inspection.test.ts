/*
 * Tests the inspection against a service run by the test kit, with a fast clock that moves tasks
 * on without real waiting. The first two tests follow an order from `refresh` and `generate` to
 * its end and check the holders and the snack. The last one feeds incomplete content directly to
 * the reader.
 */
import { expect, test } from 'vitest'
import { giveBackFreeTurn } from '#service/shared/talk/freeTurns'
import type { Person } from '#service/world/records'
import { moveOnUntil, runFastClock } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { aiPricing } from '@/shared/pricing'
import { snackSlot } from '@/ui/feedback/slots'
import { createInspection } from './inspection'
import { inspectionFailureText, readInspectionTask } from './inspectionTask'
import { readPhoneSnapshot } from './phoneSnapshot'

// tasks age by the test's clock
const kit = runTestService({ now: () => Date.now() })
runFastClock()

/**
 * The page is a stub that stays alive and never closes, and `confirm` agrees at once, so no sheet
 * has to be answered.
 */
const open = (agentId: string) =>
  createInspection({ alive: true, onClose: () => () => {} }, { agentId, resultId: '', confirm: async () => true })

test('a lost order still generates a phone snapshot, and a reload keeps the open chat in it', async () => {
  const inspection = open('10005')
  await inspection.refresh()
  expect(inspection.piece.get().value).toBeUndefined()
  // Only the answer to the first POST is lost. The expected snack is the one for a recovered
  // order, not for a new one.
  kit.service.faults.add({ path: '/ai/phone-inspection/tasks', method: 'POST', times: 1, loseAnswer: true })
  await inspection.generate()
  expect(snackSlot.get()?.text).toBe('已恢复正在生成的任务，不会重复扣费')
  await moveOnUntil(() => inspection.piece.get().value !== undefined)
  expect(snackSlot.get()?.text).toBe('手机快照已生成完成')

  inspection.openApp('messages')
  const chat = inspection.piece.get().value?.messages[0]
  if (!chat) throw new Error('no chat')
  inspection.openChat(chat)
  // the service still returns the finished task as the current one
  await inspection.refresh()
  // If the finished task were announced a second time, `onWritten` would set the place to the home
  // screen and close the chat.
  expect(inspection.place.get()).toEqual({ app: 'messages', chat })
  expect([inspection.goUp(), inspection.place.get().app]).toEqual([true, 'messages'])
  // The elements are evaluated from left to right, so this closes the app first and then finds
  // nothing left to close.
  expect([inspection.goUp(), inspection.place.get().app, inspection.goUp()]).toEqual([true, undefined, false])

  await inspection.generate()
  expect(inspection.task.get().value).toMatchObject({ energyCost: 100 })
})

test('the free turn is returned if a free snapshot fails', async () => {
  giveBackFreeTurn(kit.service.state.people.get('20001') as Person, 'phoneInspection')
  const inspection = open('99999')
  await inspection.refresh()
  await inspection.generate()
  // The free turn is gone as soon as the order is placed, and comes back only when the task fails.
  expect(aiPricing.get().phoneInspectionFreeAvailable).toBe(false)
  await moveOnUntil(() => inspection.task.get().value?.status === 'failed')
  expect([aiPricing.get().phoneInspectionFreeAvailable, snackSlot.get()?.text]).toEqual([
    true,
    '生成失败，免费次数已返还',
  ])
  const failure = (fields: object) => inspectionFailureText(readInspectionTask({ id: 1, ...fields }))
  // A refund with a cost of 5 speaks of energy. The error text "null" counts as missing, so the
  // general sentence is used.
  expect([failure({ energy_status: 'refunded', energyCost: 5 }), failure({ errorMessage: 'null' })]).toEqual([
    '生成失败，能量已退回',
    '生成失败，请稍后重试',
  ])
})

test('missing and invalid fields of a phone snapshot get default values', () => {
  const read = (content: unknown) => readPhoneSnapshot({ content } as never)
  // An array is not a JSON object, so the whole content is treated as empty.
  expect(read([])).toMatchObject({
    lockScreenMessage: '今天也有想藏起来的小心思。',
    mood: '平静',
    messages: [],
    diary: [],
  })
  const phone = read({
    mood: 'null',
    chats: [1, { unread: 250, messages: [{ sender: 'Self', text: ' ' }] }, { unread: -3 }, { unread: '7' }],
    calls: [{ direction: 'Missed' }, { direction: 'in' }],
    notes: [{ pinned: ' TRUE ' }, { pinned: 'yes' }],
  })
  // The chat that is just 1 is dropped, and the unread counts 250, -3 and "7" become 99, 0 and 7.
  // "Self" with a capital isn't the owner, and a blank text becomes "...".
  expect(phone).toMatchObject({
    mood: 'null',
    messages: [{ unread: 99, messages: [{ isOwn: false, text: '...' }] }, { unread: 0 }, { unread: 7 }],
    calls: [{ direction: 'missed' }, { direction: 'incoming' }],
    notes: [{ isPinned: true }, { isPinned: false }],
  })
})
