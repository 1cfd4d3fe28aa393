/*
 * Plays continuing, rewinding and rewording against the test service, with faults that refuse a
 * request, break its connection or lose its answer. Each test opens a ready chat, acts on it and
 * compares what the timeline shows before and after. `readTimeline` gives the oldest item first,
 * whereas `state.messages` has the newest first, so `at(-1)` there and `[0]` here are the same
 * item.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { openChats } from '@/shared/openChats'
import { bannerSlot, toastSlot } from '@/ui/feedback/slots'
import { showConfirmSheet } from '@/ui/sheets'
import { breakConnection, moveOnUntil, openReadyChat, readTimeline, runFastClock, waitUntil } from './testKit'

// The other exports of the module stay real. Confirmation is given by default, so a test has to
// override it to play a user who declines.
vi.mock('@/ui/sheets', async (load) => ({ ...(await load<object>()), showConfirmSheet: vi.fn(async () => true) }))

const app = runTestService()
runFastClock()
// Both slots are shared by all tests here, so a leftover message could satisfy the next test's
// check.
afterEach(() => {
  bannerSlot.clear()
  toastSlot.clear()
})

test('the agent can continue its reply, and another try has the same id until the chat has changed', async () => {
  const chat = await openReadyChat()
  const before = readTimeline(chat)
  chat.input.set('半句话')
  breakConnection('/ai/Go/stream')
  await chat.continueReply()
  await moveOnUntil(() => !chat.state.get().busy)
  // The broken attempt leaves an empty item at the top that carries the failure.
  expect(chat.state.get().messages[0]).toMatchObject({ content: '', failure: '没有收到回复' })
  const refuse = () => app.service.faults.add({ path: '/ai/Go/stream', times: 1, refuse: { code: 500 } })
  refuse()
  await chat.continueReply()
  // After a refusal that item is gone too, and the timeline is as it was at the start.
  expect(readTimeline(chat)).toEqual(before)
  // Two calls at once must add only one reply. The draft in the input isn't touched by any of
  // this.
  await Promise.all([chat.continueReply(), chat.continueReply()])
  expect(readTimeline(chat).slice(0, -1)).toEqual(before)
  expect([readTimeline(chat).at(-1), chat.input.get()]).toEqual([expect.stringMatching(/^ai: .{8}/), '半句话'])
  refuse()
  await chat.continueReply()
  await chat.sendMessage()
  await chat.continueReply()
  // Collects the request ids of continued replies only, since `sendMessage` uses another path.
  // Each id is then replaced by the index of its first occurrence. The fourth request gets a new
  // id because the third was answered, and the fifth because a message was sent in between.
  const ids = vi.mocked(globalThis.fetch).mock.calls.flatMap(([address, init]) => {
    return String(address).includes('/ai/Go/stream') ? JSON.parse(String(init?.body)).client_request_id : []
  })
  // The first three are the same request: the connection broke, the service refused, then it answered.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 0, 3, 4])
})

test('rewinding to a reply deletes everything after it, and changes nothing if it fails', async () => {
  const chat = await openReadyChat()
  const before = readTimeline(chat)
  const { messages } = chat.state.get()
  // The newest message comes first, so `findLast` finds the agent's oldest reply. That is why a
  // single line remains after the rewind.
  const reply = messages.findLast(({ role }) => role === 'ai')
  if (!reply) throw new Error('nothing to rewind to')
  // The first attempt is declined in the sheet and the second is refused by the service. Neither
  // may change the timeline.
  vi.mocked(showConfirmSheet).mockResolvedValueOnce(false)
  await chat.rewindTo(reply)
  app.service.faults.add({ path: '/newChat/HuiSu', times: 1, refuse: { code: 500 } })
  await chat.rewindTo(reply)
  expect([readTimeline(chat), toastSlot.get()?.text, chat.state.get().busy]).toEqual([before, '回溯失败', false])
  // The broken connection leaves an unsent message of the user at the end, which the rewind has to
  // remove as well.
  breakConnection('/ai/Chat/stream')
  chat.input.set('没发出去的话')
  await chat.sendMessage()
  await moveOnUntil(() => !chat.state.get().busy)
  expect(readTimeline(chat).at(-1)).toContain('没发出去的话')
  // The rewind is carried out, but its answer gets lost. The remaining messages show that it was done.
  app.service.faults.add({ path: '/newChat/HuiSu', times: 1, loseAnswer: true })
  await chat.rewindTo(reply)
  expect(toastSlot.get()?.text).toMatch('回溯成功')
  expect(readTimeline(chat)).toEqual([`ai: ${reply.content}`])
  expect([chat.rewinding.get(), chat.state.get().busy]).toEqual([false, false])
})

test('a rewording replaces its reply, even if the agent has sent another message since', async () => {
  const chat = await openReadyChat()
  chat.openRetelling()
  app.service.faults.add({ path: '/ai/getResetSay', times: 1, refuse: { code: 40201, message: '能量不足' } })
  await chat.loadRetellCandidates()
  expect([bannerSlot.get()?.title, chat.retelling.get().status]).toEqual(['能量不足', 'success'])
  // Two requests were seen in all: the refused one, and one for both of these calls. They share a
  // `request_id`, so the retry counts as the same request.
  await Promise.all([chat.loadRetellCandidates(), chat.loadRetellCandidates()])
  const asked = app.service.seen.filter(({ path }) => path === '/ai/getResetSay')
  expect([asked.length, new Set(asked.map(({ query }) => query.request_id)).size]).toEqual([2, 1])
  const [choice = ''] = chat.retelling.get().candidates
  // The spaces around the choice are trimmed before it is shown.
  expect(await chat.applyRetell(` ${choice} `)).toBe(true)
  const now = readTimeline(chat)
  expect(now.at(-1)).toBe(`ai: ${choice}`)
  // Loading again shows that the service has the new text, not just the screen.
  await chat.loadChat()
  expect(readTimeline(chat)).toEqual(now)
  chat.openRetelling()
  expect(chat.retelling.get().candidates).toEqual([])

  // The agent sends another message while the user is rewording its last reply.
  const reply = chat.state.get().messages[0]
  // The message is put directly into the service's state, so the chat learns of it only through
  // the announcement below.
  const { messages } = app.service.state.chatOf('20001', '10001')
  messages.push({ id: 'new', from: 'agent', text: '对了。', createdAt: Date.now() })
  openChats.announceChatMessage('10001')
  await waitUntil(chat.state, (state) => state.messages[0]?.id === 'new')
  await chat.applyRetell('换句话说。')
  expect(readTimeline(chat).slice(-2)).toEqual(['ai: 换句话说。', 'ai: 对了。'])
  // The reworded reply keeps its id and its place below the newer message.
  expect(chat.state.get().messages[1]?.id).toBe(reply?.id)
})

test('a rewording is saved even if the user leaves the chat, and a toast says if that fails', async () => {
  const chat = await openReadyChat()
  chat.openRetelling()
  chat.retellText.set('门开着。')
  const saving = chat.applyRetell('门开着。')
  // The page ends while the request is still under way.
  chat.page.end()
  await saving
  const again = await openReadyChat()
  again.openRetelling()
  // The text was saved, and the draft doesn't come back when rewording is opened again.
  expect([readTimeline(again).at(-1), again.retellText.get()]).toEqual(['ai: 门开着。', ''])
  app.service.faults.add({ path: '/message/editMessage', times: 1, refuse: { code: 500 } })
  again.retellText.set('灯也开着。')
  const failing = again.applyRetell('灯也开着。')
  again.page.end()
  await failing
  // With the page gone, the toast is the place where the failure is still seen.
  expect(toastSlot.get()?.text).toMatch('重说回复保存失败')
})
