/*
 * Checks the red packet form, the opening and the texts against a simulated service. The sender is
 * user 20001, and the tests that open a packet sign in as somebody else after sending it. Injected
 * faults lose an answer or refuse a request, and the coins in the service's own state then show
 * whether something was paid or received twice.
 */
import { expect, test } from 'vitest'
import type { JsonObject } from '@/core/json'
import { runTestService } from '@/core/testKit'
import { fetchActiveRedPacket } from '@/shared/comments/api'
import { readCommentRedPacket } from '@/shared/comments/redPacket'
import { createRedPacketForm, validateRedPacket } from './redPacketForm'
import { createRedPacketOpening } from './redPacketOpening'
import { formatClaimTime, redPacketStatusLine } from './redPacketWords'

// the author of agent 10001
const app = runTestService({ phone: '20001' })

const coinsOf = (id: string) => app.service.state.people.get(id)?.purse.copper ?? 0

/**
 * The default balance is read at each call, so a second packet is checked against what the first
 * has left. A single share of 10 coins means that whoever opens the packet gets all of them.
 */
async function send(balance = coinsOf('20001')) {
  const form = createRedPacketForm('10001', balance)
  form.fill({ amount: '10', count: '1', blessing: ' 早安 ' })
  return { form, isSent: await form.send() }
}

test('a red packet needs an amount, a number of shares, and enough coins', () => {
  const draft = { amount: 10, count: 10, mode: 'RANDOM', minChatCount: 0, blessing: '' } as const
  // Both limits are inclusive: 10 coins are enough for 10 shares, and a balance of 10 is enough
  // for 10 coins.
  expect(validateRedPacket(draft, 10)).toBe('')
  expect(validateRedPacket(draft, 9)).toBe('铜币余额不足')
  expect(validateRedPacket({ ...draft, amount: 9 }, 99)).toBe('红包个数不能超过总金额，每个至少 1 铜币')
  expect(validateRedPacket({ ...draft, count: 0 }, 99)).toBe('请填写红包个数')
  expect(validateRedPacket({ ...draft, amount: 0 }, 99)).toBe('请填写红包总金额')
  // Comparisons with NaN are false, so without its own check, this draft would pass all the
  // others.
  expect(validateRedPacket({ ...draft, minChatCount: Number.NaN }, 99)).toBe('金额、个数和句数都要填整数')
})

test("the status line of a red packet shows the user's share, what is left, or why it can't be opened", () => {
  const line = (packet: JsonObject) => redPacketStatusLine(readCommentRedPacket(packet))
  const short = { blocked_reason: 'NOT_ENOUGH_CHAT', required_chat_count: 10 }
  expect(line({ ...short, my_chat_count: 7 })).toBe('再和 TA 聊 3 句就能抢')
  // The condition is met but the packet is still blocked, so the text must not ask for 0 more
  // messages.
  expect(line({ ...short, my_chat_count: 10 })).toBe('聊满10句才能抢')
  expect(line({ ...short, can_grab: true, total_count: 5, remain_count: 2 })).toBe('拼手气红包 · 还剩 2/5 个')
  expect(line({ status: 'REFUNDED' })).toBe('已过期')
  // The user's own share wins over the finished status.
  expect(line({ grabbed: true, my_amount: 3, status: 'FINISHED' })).toBe('你抢到 3 铜币')
  // Month 2 is March.
  const at = new Date(2026, 2, 7, 9, 5).getTime()
  const after = (minutes: number) => formatClaimTime(at, at + minutes * 60_000)
  // After 23 hours the clock time is enough, and after 25 hours the date is added.
  expect([formatClaimTime(0), after(0.9), after(1), after(60 * 23), after(60 * 25)]).toEqual([
    '',
    '刚刚',
    '1分钟前',
    '09:05',
    '3-7 09:05',
  ])
})

test('a red packet is paid for once if the user sends it again after a lost answer', async () => {
  const before = coinsOf('20001')
  app.service.faults.add({ path: '/comment/red-packet/send', times: 1, loseAnswer: true })
  // The lookup after the lost answer fails, too, so the form can't find out whether the packet was
  // sent and has to report an unclear result.
  app.service.faults.add({ path: '/comment/red-packet/active', times: 1, refuse: { code: 500 } })
  const { form, isSent } = await send()
  expect([isSent, form.state.get().errorText]).toEqual([false, expect.stringContaining('不会重复')])
  // The fields are unchanged, so the draft gives the same outbox key as before and the repeat can
  // be recognised.
  expect(await form.send()).toBe(true)
  expect(coinsOf('20001')).toBe(before - 10)
})

test('a red packet counts as sent if only its answer gets lost, and an equal one can be sent later', async () => {
  const before = coinsOf('20001')
  app.service.faults.add({ path: '/comment/red-packet/send', times: 1, loseAnswer: true })
  // Here the lookup works and finds an active packet with the same amount and count.
  expect((await send()).isSent).toBe(true)
  const packet = app.service.state.agents.get('10001')?.redPacket
  // Ends the first packet, because an agent can have only one active at a time.
  if (packet) packet.status = 'FINISHED'
  expect((await send()).isSent).toBe(true)
  // Both packets were paid for. This needs the first outbox entry to be settled, or the equal
  // draft would count as a repeat.
  expect(coinsOf('20001')).toBe(before - 20)
})

test('a user gets one share of a red packet, and sees it even if the answer gets lost', async () => {
  await send()
  await app.signIn('13800000006')
  const packet = await fetchActiveRedPacket('10001')
  if (!packet) throw new Error('there is one')
  const before = coinsOf('20061')
  // The share is taken but its answer is lost, so the opening must discover it by loading the
  // packet.
  app.service.faults.add({ path: '/comment/red-packet/grab', times: 1, loseAnswer: true })
  const opening = createRedPacketOpening(packet)
  opening.open()
  // The first call has set grabbing before it returns, so this one is ignored.
  opening.open()
  await opening.outcome()
  expect(opening.state.get()).toMatchObject({ packet: { grabbed: true, myAmount: 10 }, celebrate: true })
  expect(coinsOf('20061')).toBe(before + 10)
  expect(opening.isDone()).toBe(true)
})

test("a red packet can't be opened any more after the author has closed the comments", async () => {
  await send()
  await app.signIn('13800000006')
  const packet = await fetchActiveRedPacket('10001')
  const agent = app.service.state.agents.get('10001')
  if (!packet || !agent) throw new Error('there is one')
  // Closed only after the packet was loaded, so the opening learns of it from the refused request.
  agent.commentsClosed = true
  const opening = createRedPacketOpening(packet)
  opening.open()
  await opening.outcome()
  expect(opening.isClosed()).toBe(true)
  expect(opening.state.get()).toMatchObject({ errorText: '作者已关闭评论区', grabbing: false })
})

test('a red packet that others have emptied meanwhile is shown as finished', async () => {
  await send()
  await app.signIn('13800000006')
  const packet = await fetchActiveRedPacket('10001')
  const known = app.service.state.agents.get('10001')?.redPacket
  if (!packet || !known) throw new Error('there is one')
  // Changes the packet in the service while the loaded copy still looks open.
  known.status = 'FINISHED'
  const opening = createRedPacketOpening(packet)
  opening.open()
  await opening.outcome()
  // The reloaded packet explains the failure by its status, so no error text is shown.
  expect(opening.state.get()).toMatchObject({ packet: { status: 'FINISHED', grabbed: false }, errorText: '' })
})
