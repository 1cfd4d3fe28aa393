/*
 * Runs a chat's paid tools (commands, suggestions, rewordings and gifts) against a simulated
 * service and checks that users see the right result and pay once. Tests queue a fault for a path,
 * such as a lost answer, a refusal or a delay, before the action that should meet it. They then
 * compare the chat's state and the feedback slots with the requests and purses recorded by the
 * service. The gift sheet is mocked, so a gift must be queued with `choose` or `give` before
 * `sendGift` is called.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { openGiftSheet } from '@/features/money/gifts'
import { createGiftChoice } from '@/features/money/gifts/giftChoice'
import { sendCoinGift } from '@/shared/gifts'
import { openChats } from '@/shared/openChats'
import { bannerSlot, snackSlot, toastSlot } from '@/ui/feedback/slots'
import { showIconNotice } from '@/ui/sheets'
import { orderCommands } from './commands'
import { type ChatMessage, commandResultMessage, parseCommandResult } from './records/message'
import { isReady, openReadyChat, readTimeline, runFastClock, type TestChat, waitForAnswers, waitUntil } from './testKit'

// Vitest hoists these mocks above the imports. Each one replaces a single function and keeps the
// rest of its module real.
vi.mock('@/features/money/gifts', async (load) => ({ ...(await load<object>()), openGiftSheet: vi.fn() }))
vi.mock('@/ui/sheets', async (load) => ({ ...(await load<object>()), showIconNotice: vi.fn(async () => false) }))

const app = runTestService()
runFastClock()
// The reset also drops a queued choice that a test didn't use. Without one, the sheet returns
// undefined.
beforeEach(() => vi.mocked(openGiftSheet).mockReset())
// The slots are shared by all tests here, so a leftover toast could satisfy the next test's check.
afterEach(() => {
  for (const slot of [bannerSlot, snackSlot, toastSlot]) slot.clear()
})

const bodiesTo = (path: string) =>
  app.service.seen.filter((it) => it.path === path).map(({ body }) => body as Record<string, string>)
/**
 * Read from the service's purse, not from the client, so a difference between two calls is what
 * was really charged.
 */
const energy = () => app.service.state.people.get('20001')?.purse.energy ?? 0
const yes = async () => true

async function openWithCommands(): Promise<TestChat> {
  const chat = await openReadyChat()
  // The commands may arrive after the chat is ready, and `runFirst` rejects while the list is
  // empty.
  await waitUntil(chat.commands, ({ commands }) => commands.length > 0)
  return chat
}
const runFirst = (chat: TestChat, confirm = yes) => {
  const [command] = chat.commands.get().commands
  return command ? chat.runCommand(command, confirm) : Promise.reject(new Error('no commands'))
}

test('two taps run a command once, and its result is still in the chat after a reload', async () => {
  const chat = await openWithCommands()
  const before = readTimeline(chat)
  const full = energy()
  // Declining must neither charge nor add a message. `before` and `full` were read earlier, so the
  // check below covers this run too.
  await runFirst(chat, async () => false)
  await Promise.all([runFirst(chat), runFirst(chat)])
  const [result] = chat.state.get().messages
  expect([result?.kind, readTimeline(chat).length, full - energy()]).toEqual(['commandResult', before.length + 1, 2])
  // The delay separates the two loads after a reload: the messages are shown first, with a text on
  // top, and the command result joins them later under its old id.
  app.service.faults.add({ path: '/agent/commands/history', times: 1, delay: 3000 })
  await chat.loadChat()
  await waitUntil(chat.state, isReady)
  expect(chat.state.get().messages[0]?.kind).toBe('text')
  await waitUntil(chat.state, ({ messages }) => messages[0]?.id === result?.id)
  await runFirst(chat)
  // Two ids for four calls: none for the declined one, one shared by the double tap, and one for
  // the last run.
  expect(new Set(bodiesTo('/agent/commands/execute').map(({ request_id }) => request_id)).size).toBe(2)
})

test('a command result that was lost is fetched by the next tap and paid once', async () => {
  const chat = await openWithCommands()
  const full = energy()
  app.service.faults.add({ path: '/agent/commands/execute', times: 1, loseAnswer: true })
  await runFirst(chat)
  expect([toastSlot.get()?.text, chat.state.get().messages[0]?.kind]).toEqual([
    '没有收到指令的结果，再点一次即可取回，不会重复扣能量',
    'text',
  ])
  // The service has already charged for the lost run. A total of 2 instead of 4 shows that this
  // tap only fetched its result.
  await runFirst(chat)
  expect([full - energy(), chat.state.get().messages[0]?.kind]).toEqual([2, 'commandResult'])

  // Unlike a lost answer, a refusal is a clear result: its message is shown in a notice and the
  // command stops running.
  app.service.faults.add({ path: '/agent/commands/execute', times: 1, refuse: { code: 40201, message: '还差 2 能量' } })
  await runFirst(chat)
  expect(vi.mocked(showIconNotice).mock.lastCall?.[0]).toMatchObject({ title: '能量不足', message: '还差 2 能量' })
  expect(chat.commands.get().isRunning).toBe(false)
})

test('only the author is told that a command was rejected by the review', async () => {
  const status = { side_items: [{ kind: 'command', key: '10001-1', state: '2' }] }
  app.service.faults.add({ path: '/agent/content-review/status', refuse: { code: 200, data: status } })
  const own = await openWithCommands()
  // Running the command before the review states are known wouldn't test the rejection.
  await waitUntil(own.commands, ({ reviewStates }) => reviewStates.size > 0)
  await runFirst(own)
  expect(toastSlot.get()?.text).toBe('这个指令未通过审核，已停用，修改后重新保存会再次检查')
  await app.signIn('20003')
  await runFirst(await openWithCommands())
  // One status request comes from the author and one execution from the other user. So the
  // author's tap was stopped before sending, and the other user's chat never asked for the status.
  expect([bodiesTo('/agent/content-review/status').length, bodiesTo('/agent/commands/execute').length]).toEqual([1, 1])
})

test('the commands keep the order in which the user has arranged them', async () => {
  const chat = await openWithCommands()
  const names = () => chat.commands.get().commands.map(({ name }) => name)
  const [first, second, third] = names()
  await chat.reorderCommands(0, 2)
  expect(names()).toEqual([second, third, first])
  // A newly opened chat shows that the order outlives the chat in which it was arranged.
  const again = await openWithCommands()
  expect(again.commands.get().commands.map(({ name }) => name)).toEqual([second, third, first])
  // The saved order c, x, a gives c, a, b: the unknown x is skipped, and b, which has no saved
  // place, goes to the end.
  const some = ['a', 'b', 'c'].map((id) => ({ id }) as never)
  expect(orderCommands(some, ['c', 'x', 'a']).map(({ id }) => id)).toEqual(['c', 'a', 'b'])
})

test('two results of a command within the same second have different ids', () => {
  // The times differ by 100 ms only, so an id cut to whole seconds would be the same for both.
  const [one, other] = ['2026-03-01T08:00:00.100Z', '2026-03-01T08:00:00.200Z'].map(
    (executed_at) => commandResultMessage(parseCommandResult({ command_id: 1, executed_at })).id,
  )
  expect(one).not.toBe(other)
})

test('lost suggestions are requested again without paying twice, and a selected one is put into the input', async () => {
  const chat = await openReadyChat()
  const full = energy()
  app.service.faults.add({ path: '/ai/inspiration', times: 1, loseAnswer: true })
  await chat.loadInspirations()
  expect(chat.inspiration.get()).toEqual({ suggestions: [], status: 'error' })
  // Both calls together may only repeat the lost request. The total of 1 energy below includes
  // that first attempt.
  await Promise.all([chat.loadInspirations(), chat.loadInspirations()])
  const [first = '', ...rest] = chat.inspiration.get().suggestions
  chat.input.set('半句')
  chat.pickInspiration(first)
  expect([chat.input.get(), rest.length > 0, full - energy()]).toEqual([first, true, 1])
  // Picking a suggestion replaces the half-written text, and the snack's action brings it back.
  snackSlot.get()?.action?.onTap()
  expect(chat.input.get()).toBe('半句')
  app.service.faults.add({ path: '/ai/inspiration', times: 1, refuse: { code: 40201, message: '能量不足' } })
  await chat.loadInspirations()
  expect([bannerSlot.get()?.title, chat.inspiration.get().suggestions[0]]).toEqual(['能量不足', first])
  // Bodies are in order of arrival, so the first two are the lost request and its repetition.
  const [lost, repeated] = bodiesTo('/ai/inspiration')
  expect(repeated?.requestId).toBe(lost?.requestId)
})

test('paid suggestions and rewordings stay visible if loading new ones fails', async () => {
  const chat = await openReadyChat()
  chat.openRetelling()
  await Promise.all([chat.loadInspirations(), chat.loadRetellCandidates()])
  // The whole states are compared, so a failed load may not leave a changed status behind either.
  const shown = [chat.inspiration.get(), chat.retelling.get()]
  for (const path of ['/ai/inspiration', '/ai/getResetSay'])
    app.service.faults.add({ path, times: 1, refuse: { code: 500, message: '服务繁忙' } })
  await Promise.all([chat.loadInspirations(), chat.loadRetellCandidates()])
  expect([chat.inspiration.get(), chat.retelling.get()]).toEqual(shown)
  expect(toastSlot.get()?.text).toBe('服务繁忙')
})

const gift = { giftCode: 'heart-candy', name: '心跳糖果', assetKey: 'heart-candy', price: 10 }
/**
 * The choice serves only the next `sendGift`. `sendCoinGift` is already called while the argument
 * is evaluated, so its fault must be added before `choose`.
 */
const choose = (sending: Promise<never> | ReturnType<typeof sendCoinGift>) =>
  vi.mocked(openGiftSheet).mockResolvedValueOnce({ requestId: 'g1', gift, message: '', sentAt: new Date(), sending })

test('a gift is shown as pending until it has been delivered', async () => {
  const chat = await openReadyChat()
  const before = readTimeline(chat).length
  // No choice is queued yet, which acts like closing the sheet without a gift.
  await chat.tools.sendGift()
  expect(readTimeline(chat)).toHaveLength(before)
  choose(sendCoinGift({ requestId: 'g1', agentId: '10001', giftCode: 'heart-candy', message: '' }))
  const sending = chat.tools.sendGift()
  await waitUntil(chat.state, ({ messages }) => messages[0]?.kind === 'giftPending')
  await sending
  expect([chat.state.get().messages[0]?.kind, toastSlot.get()?.text]).toEqual(['gift', '礼物已送达'])
})

test("a gift whose answer is lost is shown as failed only if the gift history doesn't contain it", async () => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/ai/gifts/send/coin', times: 1, loseAnswer: true })
  choose(sendCoinGift({ requestId: 'g2', agentId: '10001', giftCode: 'heart-candy', message: '' }))
  await chat.tools.sendGift()
  expect([chat.state.get().messages[0]?.kind, toastSlot.get()?.text]).toEqual(['gift', '礼物已送达'])

  // Here nothing reaches the service, so the gift history can't confirm a delivery as it did
  // above.
  choose(Promise.reject(new TypeError('no network')))
  await chat.tools.sendGift()
  const [lost] = chat.state.get().messages
  expect([lost?.kind, lost?.content]).toEqual(['giftFailed', '没有收到结果，再送同一份不会重复扣费'])
})

test('a toast says that a gift has been delivered even if the user has left the chat', async () => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/ai/gifts/send/coin', times: 1, loseAnswer: true })
  choose(sendCoinGift({ requestId: 'g3', agentId: '10001', giftCode: 'heart-candy', message: '' }))
  const sending = chat.tools.sendGift()
  await waitUntil(chat.state, ({ messages }) => messages[0]?.kind === 'giftPending')
  // The page ends while the gift is still pending, so the toast is the only sign of delivery left
  // to check.
  chat.page.end()
  await sending
  expect(toastSlot.get()?.text).toBe('礼物已送达')
})

test('a sent gift appears once in the chat, and sending the same gift again adds and charges another one', async () => {
  const chat = await openReadyChat()
  const isGift = ({ kind }: ChatMessage) => kind.startsWith('gift')
  const kinds = () =>
    chat.state
      .get()
      .messages.filter(isGift)
      .map(({ kind }) => kind)
  const coins = () => app.service.state.people.get('20001')?.purse.copper ?? 0
  const full = coins()
  // Uses the real gift choice, whose callback queues the gift for the mocked sheet. Loading must
  // finish before `send`.
  const give = () => {
    const choice = createGiftChoice('10001', (gift) => vi.mocked(openGiftSheet).mockResolvedValueOnce(gift))
    return choice.load().then(choice.send)
  }
  app.service.faults.add({ path: '/ai/gifts/send/coin', times: 1, loseAnswer: true })
  await give()
  const sending = chat.tools.sendGift()
  // Once the coins are gone, the service knows the gift while its answer is still outstanding. The
  // announcement then loads it from the service, which must replace the pending entry instead of
  // adding a second one.
  await vi.waitFor(() => expect(coins()).toBeLessThan(full))
  openChats.announceChatMessage('10001')
  // the sample chat already contains a gift
  await waitUntil(chat.state, ({ messages }) => messages.filter(({ kind }) => kind === 'gift').length === 2)
  expect(kinds()).toEqual(['gift', 'gift'])
  await sending
  expect(kinds()).toEqual(['gift', 'gift'])
  // The price is measured from the first gift, so the second must bring the total to exactly twice
  // that.
  const price = full - coins()
  await give()
  await chat.tools.sendGift()
  expect([kinds(), full - coins()]).toEqual([['gift', 'gift', 'gift'], 2 * price])

  choose(Promise.reject(new TypeError('no network')))
  await chat.tools.sendGift()
  openChats.announceChatMessage('10001')
  // Without this wait, the check could pass before the reload had a chance to remove the failed
  // gift, which the service doesn't know.
  await waitForAnswers()
  expect(kinds()).toEqual(['giftFailed', 'gift', 'gift', 'gift'])
})
