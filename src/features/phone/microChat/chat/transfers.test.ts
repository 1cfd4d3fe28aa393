import { beforeEach, expect, test, vi } from 'vitest'
import { moveOnUntil, runFastClock } from '@/core/fastClock'
import { router } from '@/core/router'
import { runTestService } from '@/core/testKit'
import * as feedback from '@/ui/feedback'
import * as sheets from '@/ui/sheets'
import { actOnMessage } from './messageActions'
import { runChats } from './testKit'
import { startTransfer } from './transfers'

vi.mock('@/ui/sheets', async (load) => ({ ...(await load<typeof sheets>()), showConfirmSheet: vi.fn() }))
vi.mock('@/ui/feedback', async (load) => ({ ...(await load<typeof feedback>()), showToast: vi.fn() }))

const app = runTestService()
runFastClock()
const { friendOf, open } = runChats(app)
beforeEach(() => {
  vi.mocked(feedback.showToast).mockClear()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(router, 'push').mockImplementation(async () => ({ amount: 10 }) as never)
})

const coins = () => app.service.state.people.get('20001')?.purse.virtual ?? 0
const toasts = () => vi.mocked(feedback.showToast).mock.calls.map(([text]) => text)

async function openChat() {
  const chat = await open(friendOf('沈砚').agent.id)
  const { state } = chat.conversation
  return {
    chat,
    rest: () => moveOnUntil(() => !state.get().isBusy),
    transfers: () => state.get().messages.filter(({ messageType }) => messageType === 'TRANSFER'),
  }
}

test("a transfer is found in the chat if the service's answers are lost, and the same amount again is a new one", async () => {
  const { chat, rest, transfers } = await openChat()
  const [full, before] = [coins(), transfers().length]
  app.service.faults.add({ path: '/deziv/chat/transfer', times: 2, loseAnswer: true })
  for (const times of [1, 2]) {
    await startTransfer(chat)
    await rest()
    await moveOnUntil(() => transfers().length === before + times)
    expect([full - coins(), transfers().at(-1)?.sendStatus, toasts()]).toEqual([times * 10, 'SUCCESS', []])
  }
})

test('the refusal of a transfer is shown within a minute even if it is lost twice, and no coins are paid', async () => {
  const { chat, transfers } = await openChat()
  const full = coins()
  const fault = { path: '/deziv/chat/transfer', refuse: { code: 400, message: '对方暂时不收转账' } }
  app.service.faults.add({ ...fault, times: 2, cutAfter: 0 })
  app.service.faults.add({ ...fault, times: 1 })
  void startTransfer(chat)
  expect(await moveOnUntil(() => toasts().length > 1)).toBeLessThan(60)
  expect([toasts().at(-1), transfers().at(-1)?.sendStatus, full - coins()]).toEqual(['对方暂时不收转账', 'FAILED', 0])
})

test('deleting a transfer that seems to have failed and sending it again does not pay twice', async () => {
  const { chat, transfers } = await openChat()
  // a new transfer of the same amount replaces one that was refused
  const [full, before] = [coins(), transfers().filter(({ sendStatus }) => sendStatus !== 'FAILED').length]
  app.service.faults.add({ path: '/deziv/chat/transfer', times: 2, loseAnswer: true })
  const stopSilence = app.service.faults.add({ path: '/deziv/chat/messages', refuse: { code: 500, status: 500 } })
  await startTransfer(chat)
  expect(transfers().at(-1)?.sendStatus).toBe('FAILED')
  await actOnMessage('delete', chat, transfers().at(-1) ?? expect.unreachable())
  expect(transfers()).toHaveLength(before)
  await startTransfer(chat)
  stopSilence()
  expect([full - coins(), transfers().length]).toEqual([10, before + 1])
})

test('coins from a friend that the user has not accepted yet are only deleted after a confirmation', async () => {
  const { conversation, ...chat } = await open(friendOf('小满').agent.id)
  const find = () => conversation.state.get().messages.find(({ transfer }) => transfer?.status === 'WAITING')
  const isThereAfter = async (answer: boolean) => {
    vi.mocked(sheets.showConfirmSheet).mockResolvedValueOnce(answer)
    await actOnMessage('delete', { conversation, ...chat }, find() ?? expect.unreachable())
    return find() !== undefined
  }
  expect([await isThereAfter(false), await isThereAfter(true)]).toEqual([true, false])
})
