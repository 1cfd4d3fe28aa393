/*
 * Checks the chat export from the first request to the finished text, with the test service
 * answering the requests. `openPage` builds an exporter on a fake page and records finished files
 * and progress steps, while `said` and `requests` read the toast and the message requests
 * afterwards. Tests that run an export prepare the service's chats or faults first and then await
 * `start`, which settles once the outcome is recorded. The line format and the button label need
 * no exporter and are checked by direct calls.
 */
import { beforeEach, expect, test } from 'vitest'
import { transferCard } from '#service/world/coinTransfers'
import { runTestService } from '@/core/testKit'
import { unknownDelistedChat } from '@/shared/delistedChats'
import { toastSlot } from '@/ui/feedback/slots'
import { createChatExport, type ExportProgress, exportButtonLabel } from './chatExport'
import { type ExportedChatFile, formatExportLine } from './chatExporter'
import { createExportableChats } from './exportableChats'

const app = runTestService()
// `said` reads this shared slot, so a toast left by one test would look like the result of the
// next.
beforeEach(() => toastSlot.clear())
const MESSAGES = '/message/hidden-conversations/messages'
/**
 * The name has outer spaces and a slash: the head of the file drops the spaces, and the file name
 * also has `_` in place of the slash.
 */
const RADIO = { ...unknownDelistedChat('10990', 'ORDINARY'), name: ' 雾港/电台 ' }

/** A page with an exporter whose pauses take no time. */
function openPage() {
  const done: ExportedChatFile[] = []
  const leaving: (() => void)[] = []
  const page = {
    alive: true,
    onClose(leave: () => void) {
      leaving.push(leave)
      return () => {}
    },
  }
  // Months count from 0, so this is 5 March 2024, 09:07, which the file name shows as
  // `20240305_0907`.
  const tools = { now: () => new Date(2024, 2, 5, 9, 7), wait: async () => {} }
  const exporter = createChatExport(page, (result) => done.push(result), tools)
  const steps: ExportProgress[] = []
  exporter.state.watch((step) => steps.push(step))
  return {
    exporter,
    done,
    steps,
    // Leaving takes both parts: the callbacks abort the export's signal, and `alive` being false
    // keeps the resulting error from becoming a toast.
    leave() {
      page.alive = false
      for (const each of leaving) each()
    },
  }
}

const said = () => toastSlot.get()?.text
const requests = () => app.service.seen.filter(({ path }) => path === MESSAGES)

/**
 * Every tenth message (places 9, 19 and so on) is just `<img>`, which has no plain text and so
 * gives no line in the file. Ids follow the places, so `m499` ends the first page of 500.
 */
function fillChat(count: number) {
  const chat = app.service.state.chats.find(({ agentId }) => agentId === '10990')
  if (!chat) throw new Error('there is no such chat')
  chat.messages = Array.from({ length: count }, (_, place) => ({
    id: `m${place}`,
    from: place % 2 === 0 ? 'user' : 'agent',
    text: place % 10 === 9 ? '<img>' : `第${place}句`,
    createdAt: new Date(2024, 0, 1, 8, 30).getTime(),
  }))
}

test('a long chat is loaded page by page and exported as one file', async () => {
  fillChat(1200)
  const { exporter, done, steps } = openPage()
  // `start` sets `exportingKey` before its first `await`, so the second call returns at once and
  // one file results.
  await Promise.all([exporter.start(RADIO), exporter.start(RADIO)])
  const [result] = done
  // Of 1200 messages, 120 have no text, which leaves 1080 lines.
  expect([done.length, result?.lineCount, result?.file.name]).toEqual([1, 1080, '聊天记录_雾港_电台_20240305_0907.txt'])
  const lines = (await result?.file.text())?.split('\n') ?? []
  expect(lines.slice(0, 8)).toEqual([
    '本文件中标注为 AI 的内容由人工智能生成',
    '与「雾港/电台」的聊天记录',
    '智能体编号：10990',
    '导出时间：2024-03-05 09:07',
    '智能体被删除后名字可能显示为「已删除的智能体」；图片、语音只保留文字说明或链接；作者设置的显示规则不再生效，以下为原文。',
    '',
    '2024-01-01 08:30 我：第0句',
    '【AI生成】2024-01-01 08:30 雾港/电台：第1句',
  ])
  expect(lines.slice(-3)).toEqual(['', '共 1080 条', ''])
  // Messages without text count as read, so this ends at 1200, not 1080. The set hides the 0 to
  // which the state returns at the end.
  expect([...new Set(steps.map(({ readCount }) => readCount))]).toEqual([0, 500, 1000, 1200])
  expect(requests().map(({ query }) => query.after_id)).toEqual([undefined, 'm499', 'm999'])
})

test('when the service asks for a pause, the export waits a minute and continues, up to five times', async () => {
  // Five refusals use up the allowed pauses exactly, so the sixth request still succeeds.
  app.service.faults.add({ path: MESSAGES, times: 5, refuse: { code: 42900, message: '请稍后再试' } })
  const { exporter, done, steps } = openPage()
  await exporter.start(RADIO)
  expect(done).toHaveLength(1)
  // The state also changes while `waitSeconds` stays the same, for example when a page was read,
  // so repeated values are dropped.
  const waits = steps.map(({ waitSeconds }) => waitSeconds).filter((seconds, place, all) => seconds !== all[place - 1])
  expect(waits.slice(0, 62)).toEqual([0, ...Array.from({ length: 60 }, (_, place) => 60 - place), 0])
  // Pauses are counted anew for each export. The sixth refusal exceeds the limit and is thrown, so
  // the service's message is shown and `done` keeps its one file.
  app.service.faults.add({ path: MESSAGES, times: 6, refuse: { code: 42900, message: '请稍后再试' } })
  await exporter.start(RADIO)
  expect([done.length, said()]).toEqual([1, '请稍后再试'])
})

test('no file is exported if the chat was not loaded completely or has no text', async () => {
  const { exporter, done } = openPage()
  // Clearing the toast ties the returned text to this run, and removing the fault keeps it from
  // answering the next one.
  const answer = async (data: object) => {
    const remove = app.service.faults.add({ path: MESSAGES, refuse: { code: 200, data } })
    toastSlot.clear()
    await exporter.start(RADIO)
    remove()
    return said()
  }
  const message = { id: 1, role: 'user', content: '在', order: 1 }
  // Neither answer gives a cursor that moves on: this one repeats the same message, the next has
  // no last message.
  expect(await answer({ items: [message], has_more: true })).toBe('导出中断：聊天记录没有读完，请稍后重试')
  expect(await answer({ items: [], has_more: true })).toBe('导出中断：聊天记录没有读完，请稍后重试')
  // Without `has_more` the chat counts as read to its end, but no line was written.
  expect(await answer({ items: [{ ...message, content: '<img>' }] })).toBe('没有可导出的聊天记录')
  expect([done, exporter.state.get().exportingKey]).toEqual([[], undefined])
})

test('leaving the page cancels the export without a message', async () => {
  fillChat(1200)
  const { exporter, done, leave } = openPage()
  // The count is reported before the next page is requested, so leaving at 500 aborts in time and
  // one request remains.
  exporter.state.watch(({ readCount }) => readCount > 0 && leave())
  await exporter.start(RADIO)
  expect([done, said(), requests().length]).toEqual([[], undefined, 1])
})

test('an exported line contains the time, the sender, the quoted message and a note if it was reset', () => {
  const line = (role: string, text: string, quote?: string) =>
    formatExportLine('DEZIV', { role, createdAt: new Date(2024, 4, 1, 8, 30), hasReset: false }, '阿白', text, quote)
  expect(line('SYSTEM', '欢迎')).toBe('2024-05-01 08:30 【欢迎】')
  expect(line('USER', '好', '去\n海边')).toBe('2024-05-01 08:30 我：（回复「去 海边」）好')
  // A quote of 40 characters is kept whole; from 41 on, the rest becomes `…`.
  expect(line('AGENT', '好', '零'.repeat(40))).toBe(`【AI生成】2024-05-01 08:30 阿白：（回复「${'零'.repeat(40)}」）好`)
  expect(line('AGENT', '好', '零'.repeat(41))).toContain(`${'零'.repeat(40)}…」`)
  const reset = { role: 'user', createdAt: undefined, hasReset: true }
  expect(formatExportLine('ORDINARY', reset, '沈砚', '在')).toBe('我：在（已重置）')
})

test('the exported chat with a friend contains its reminders, transfers and gifts', async () => {
  const { phone } = app.service.state
  const friend = phone.befriend('20001', '10001')
  friend.messages = []
  phone.say(friend, '20001', '在吗')
  phone.answer(friend, '', { type: 'REMINDER', kind: 'event', title: '开会', time: '2027-01-01 15:00:00', note: '' })
  phone.answer(friend, '', transferCard('1', 'AGENT', 52, '买杯热的'))
  phone.say(friend, '20001', '', {
    type: 'STORE_GIFT',
    productName: '保温杯',
    recipientName: '沈砚',
    buyerNote: '冬天用',
  })
  const { exporter, done } = openPage()
  await exporter.start({ agentId: '10001', kind: 'DEZIV', name: '沈砚' })
  // Cuts off the six lines of the head and the last three: an empty line, the count and the empty
  // text after the final line break.
  const lines = (await done[0]?.file.text())?.split('\n').slice(6, -3) ?? []
  expect(lines.map((line) => line.replace(/\d{4}-\d\d-\d\d \d\d:\d\d /, ''))).toEqual([
    '我：在吗',
    '【[日程] 2027-01-01 15:00 开会】',
    '【AI生成】沈砚：[转账] 52 买杯热的',
    '【[礼物] 保温杯 · 送给 沈砚 “冬天用”】',
  ])
})

test("the chat for which the page was opened is listed first, even if the service doesn't list it", async () => {
  const namesOf = async (wanted: typeof RADIO) => {
    const list = createExportableChats('ORDINARY', wanted)
    await list.refresh()
    return list.state.get().items.map(({ name }) => name)
  }
  // 10991 is in the service's list, so that entry moves to the front and keeps the service's name.
  expect(await namesOf({ ...RADIO, agentId: '10991' })).toEqual(['无名旅人', '雾港电台'])
  expect(await namesOf({ ...RADIO, agentId: '1' })).toEqual([' 雾港/电台 ', '雾港电台', '无名旅人'])
  // A wanted chat of another kind is ignored, and the service's order stays.
  expect(await namesOf({ ...RADIO, agentId: '1', kind: 'DEZIV' })).toEqual(['雾港电台', '无名旅人'])
})

test('the export button shows the progress and the remaining waiting time', () => {
  const progress = { exportingKey: 'x', readCount: 500, waitSeconds: 0 }
  expect([
    exportButtonLabel({ ...progress, exportingKey: undefined }),
    exportButtonLabel(progress),
    exportButtonLabel({ ...progress, waitSeconds: 60 }),
  ]).toEqual(['先导出聊天记录', '正在导出，已读取 500 条', '导出量较大，稍候自动继续…（60 秒）'])
})
