/*
 * Runs chats against a simulated service and checks that what a user has paid for, or has changed,
 * survives leaving and reopening the chat. A typical test starts a request, ends the page while it
 * is still open, opens the same chat again and waits for the result to turn up there. What the
 * chat shows is then compared with the requests that the service has seen and the energy that it
 * has taken, so that a second payment would be noticed. Faults are added just before the request
 * that they should hit.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { apiPost } from '@/core/api'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { bannerSlot, toastSlot } from '@/ui/feedback/slots'
import { confirmInDialog, showConfirmSheet } from '@/ui/sheets'
import { deleteMessagesByUser } from './api'
import {
  isReady,
  moveOnUntil,
  openReadyChat,
  openTestChat,
  readTimeline,
  runFastClock,
  type TestChat,
  waitForAnswers,
  waitUntil,
} from './testKit'

// The two confirmations are answered with yes at once, because nobody can tap them here. The rest
// of the module stays real.
vi.mock('@/ui/sheets', async (load) => ({
  ...(await load<object>()),
  confirmInDialog: vi.fn(async () => true),
  showConfirmSheet: vi.fn(async () => true),
}))

const app = runTestService()
runFastClock()
// The slots and the call counts outlive a test, so a banner or a confirmation of one test could
// satisfy the next one. `mockClear` forgets the calls but keeps the answer yes.
afterEach(() => {
  for (const slot of [bannerSlot, toastSlot]) slot.clear()
  for (const ask of [confirmInDialog, showConfirmSheet]) vi.mocked(ask).mockClear()
})

/**
 * Read from the service's own state and not from the app, so it shows what was really taken. Tests
 * compare it with an earlier value, which makes the starting amount irrelevant.
 */
const energy = () => app.service.state.people.get('20001')?.purse.energy ?? 0
const requestsTo = (path: string) => app.service.seen.filter((it) => it.path === path).length
/**
 * Commands can arrive later than the history, so a chat that is ready may not have them yet. The
 * first one in the list is run.
 */
const runCommand = async (chat: TestChat) => {
  const [command] = (await waitUntil(chat.commands, ({ commands }) => commands.length > 0)).commands
  if (command) await chat.runCommand(command, async () => true)
}

test('paid results that arrive after the user has left the chat are shown when it is reopened', async () => {
  const left = await openReadyChat()
  const full = energy()
  // Not awaited, because the page has to end while the requests are still open.
  void left.loadInspirations()
  left.openRetelling()
  void left.loadRetellCandidates()
  void runCommand(left)
  // Wait until these requests have reached the service. Otherwise the test could pass or fail over
  // requests that were never sent.
  await moveOnUntil(() => requestsTo('/agent/commands/execute') + requestsTo('/ai/getResetSay') === 2)
  left.page.end()

  const chat = await openReadyChat()
  // The reopened chat takes over the command that the old page started: it counts as running, and
  // its pending item is the newest in the timeline.
  await waitUntil(chat.commands, ({ isRunning }) => isRunning)
  expect(chat.state.get().messages[0]?.kind).toBe('commandPending')
  await waitUntil(chat.commands, ({ isRunning }) => !isRunning)
  await waitUntil(chat.inspiration, ({ suggestions }) => suggestions.length > 0)
  chat.togglePanel('inspiration')
  chat.openRetelling()
  await waitUntil(chat.retelling, ({ candidates }) => candidates.length > 0)
  // Suggestions cost 1, rewordings 1 and the command 2, which makes 4. A higher number would mean
  // that reopening had paid for something again.
  expect([chat.state.get().messages[0]?.kind, full - energy()]).toEqual(['commandResult', 4])
  // the next requests are new ones and are paid
  await chat.loadInspirations()
  await runCommand(chat)
  // 4 from before, plus 1 for new suggestions and 2 for a second command.
  expect(full - energy()).toBe(7)
})

test("suggestions that the user hasn't seen yet are restored whenever the chat is reopened", async () => {
  const full = energy()
  const asking = await openReadyChat()
  void asking.loadInspirations()
  await moveOnUntil(() => requestsTo('/ai/inspiration') === 1)
  asking.page.end()
  // The first round leaves without opening the panel, so the suggestions still count as unseen and
  // have to come back in the second round, which does open it.
  for (const isLooking of [false, true]) {
    const chat = await openReadyChat()
    await waitUntil(chat.inspiration, ({ suggestions }) => suggestions.length > 0)
    if (isLooking) chat.togglePanel('inspiration')
    chat.page.end()
  }
  const chat = await openReadyChat()
  await chat.loadInspirations()
  // One request was made before the first page ended and one by the last call. The reopenings in
  // between added neither a request nor a cost.
  expect([requestsTo('/ai/inspiration'), full - energy()]).toEqual([2, 2])
})

test('paid suggestions and rewordings are restored when the chat is reopened, until it is cleared', async () => {
  const left = await openReadyChat()
  const full = energy()
  await left.loadInspirations()
  left.openRetelling()
  await left.loadRetellCandidates()
  // The user's own edit of a rewording has to survive as well, not just the candidates.
  left.retellText.set('我改过的一句')
  const paid = full - energy()
  // The whole states are compared later, so their other fields must be restored along with the
  // texts.
  const before = [left.inspiration.get(), left.retelling.get()]
  left.page.end()
  const next = await openReadyChat()
  next.openRetelling()
  expect(next.retellText.get()).toBe('我改过的一句')
  next.page.end()
  // also after another user has signed in on this device
  await app.signIn('20003')
  // The answers are stored for each user, so a visit by 20003 must neither remove nor replace
  // those of 20001.
  await app.signIn('20001')

  const chat = await openReadyChat()
  await waitUntil(chat.inspiration, ({ suggestions }) => suggestions.length > 0)
  chat.openRetelling()
  await waitUntil(chat.retelling, ({ candidates }) => candidates.length > 0)
  expect([chat.inspiration.get(), chat.retelling.get(), full - energy()]).toEqual([...before, paid])

  // they are deleted together with their messages
  await chat.tools.clearChat()
  await waitUntil(chat.state, isReady)
  const empty = await openReadyChat()
  // `waitUntil` can't prove that something stays away. Anything that might still be restored gets
  // time to arrive, here and again after the rewordings are opened.
  await waitForAnswers()
  empty.openRetelling()
  await waitForAnswers()
  expect([empty.inspiration.get().suggestions, empty.retelling.get().candidates]).toEqual([[], []])
})

test('a paid request that was interrupted by a restart is completed when the chat opens, and paid once', async () => {
  const full = energy()
  const chat = await openReadyChat()
  await chat.loadInspirations()
  const { suggestions } = chat.inspiration.get()
  const [sent] = app.service.seen.filter(({ path }) => path === '/ai/inspiration')
  // The service gets the same id again below, which is how it can tell a repeated request from a
  // new one.
  const { requestId: id } = (sent?.body ?? {}) as { requestId: string }
  chat.page.end()
  // Looks like what a restart leaves behind: the request was sent, but the app never noted an
  // answer.
  const entry = {
    kind: 'inspiration',
    place: '10001',
    key: '',
    text: '',
    at: Date.now(),
    details: {},
    id,
    state: 'sending',
  }
  // The entry is written while another user is signed in, so that 20001 comes across it after
  // signing in, as after a restart.
  await app.signIn('20003')
  await devicePrefs.write(`outbox_v1:20001:${id}`, JSON.stringify(entry))
  await app.signIn('20001')
  const again = await openReadyChat()
  await waitUntil(again.inspiration, ({ status, suggestions: found }) => status === 'success' && found.length > 0)
  // The same suggestions for 1 energy in total: the repeated id brought back the first answer
  // instead of buying another.
  expect([again.inspiration.get().suggestions, full - energy()]).toEqual([suggestions, 1])
  again.togglePanel('inspiration')
  // Once the suggestions have been looked at, nothing may be left in the outbox. The entry is
  // removed asynchronously, so this is polled.
  await vi.waitFor(async () => expect(await devicePrefs.keys('outbox_v1:')).toEqual([]))
})

// Each row holds the path to delay, the action that calls it, a reader for the message that
// reports success, and the expected message. Only the first four characters of the toast are
// compared.
test.each([
  ['/model/deleteMessageByUser', (chat: TestChat) => chat.tools.clearChat(), () => bannerSlot.get()?.title, '清空成功'],
  [
    '/newChat/HuiSu',
    (chat: TestChat) => {
      // Messages are ordered newest first, so `findLast` picks the oldest reply.
      const reply = chat.state.get().messages.findLast(({ role }) => role === 'ai')
      return reply ? chat.rewindTo(reply) : Promise.reject(new Error('no reply'))
    },
    () => toastSlot.get()?.text.slice(0, 4),
    '回溯成功',
  ],
])('a chat that is reopened while %s is running loads only after it has ended', async (path, change, told, success) => {
  const left = await openReadyChat()
  // The delay keeps the change running while the chat is left and opened again.
  app.service.faults.add({ path, times: 1, delay: 6000 })
  void change(left)
  await moveOnUntil(() => requestsTo(path) === 1)
  left.page.end()
  // `openReadyChat` would wait until loading has ended, but the time before that is what is tested
  // here.
  const chat = openTestChat()
  chat.input.set('新的一句')
  await chat.sendMessage()
  // While the change is running, the chat stays in loading and a message isn't sent to the
  // service.
  expect([chat.state.get().status, requestsTo('/ai/Chat/stream')]).toEqual(['loading', 0])
  await waitUntil(chat.state, isReady)
  // Counted after the change. A chat that had loaded too early would still show the messages that
  // were removed.
  const kept = app.service.state.chatOf('20001', '10001').messages.length
  expect([readTimeline(chat).length, told()]).toEqual([kept, success])
  // The two actions ask in different ways, so it is enough that one of the confirmations was used.
  expect([confirmInDialog, showConfirmSheet].some((ask) => vi.mocked(ask).mock.calls.length > 0)).toBe(true)
})

test('a command ends when its result appears in the history, and clearing the chat removes all results', async () => {
  const chat = await openReadyChat()
  // The service runs the command, but its answer never arrives. The result can then only be found
  // by loading the history.
  app.service.faults.add({ path: '/agent/commands/execute', times: 1, loseAnswer: true })
  await runCommand(chat)
  await chat.loadChat()
  await waitUntil(chat.state, ({ messages }) => messages[0]?.kind === 'commandResult')
  const full = energy()
  await runCommand(chat)
  // `full` was read after the first command, so 2 is the price of the second alone. Its result
  // stands beside the first one and doesn't replace it.
  expect([full - energy(), chat.state.get().messages.filter(({ kind }) => kind === 'commandResult').length]).toEqual([
    2, 2,
  ])
  await chat.tools.clearChat()
  await waitUntil(chat.state, isReady)
  const again = await openReadyChat()
  expect([chat, again].map((one) => one.state.get().messages.length)).toEqual([0, 0])
})

test('a command whose answer is lost after the user has left is not run again when the chat is reopened', async () => {
  const left = await openReadyChat()
  const full = energy()
  app.service.faults.add({ path: '/agent/commands/execute', times: 1, loseAnswer: true })
  void runCommand(left)
  await moveOnUntil(() => requestsTo('/agent/commands/execute') === 1)
  left.page.end()
  // The energy drops although the page is gone, which shows that the service has carried out the
  // command.
  await moveOnUntil(() => energy() < full)
  await waitForAnswers()
  const chat = await openReadyChat()
  await waitForAnswers()
  await moveOnUntil(() => !chat.commands.get().isRunning)
  const results = chat.state.get().messages.filter(({ kind }) => kind === 'commandResult')
  // One result, one request and one payment of 2: the reopened chat found the result instead of
  // running the command again.
  expect([results.length, requestsTo('/agent/commands/execute'), full - energy()]).toEqual([1, 1, 2])
})

test('a message that is sent again after the chat was cleared elsewhere is found even if its answer is lost', async () => {
  const chat = await openReadyChat()
  await waitUntil(chat.commands, ({ commands }) => commands.length > 0)
  app.service.faults.add({ path: '/ai/Chat/stream', times: 1, refuse: { code: 500, status: 502 } })
  chat.input.set('没到的话')
  await chat.sendMessage()
  await moveOnUntil(() => !chat.state.get().busy)
  // Calls the service directly, past the open chat, as another device would. The chat learns of it
  // at the next load.
  await deleteMessagesByUser('10001')
  await chat.loadChat()
  // The history is empty now, so the newest item is the message that failed.
  const [unsent] = chat.state.get().messages
  app.service.faults.add({ path: '/ai/Chat/stream', times: 1, loseAnswer: true })
  if (unsent) await chat.sendAgain(unsent)
  // Two messages, the user's and the reply, can only come from the history here, because the
  // answer itself was lost.
  await moveOnUntil(() => !chat.state.get().busy && chat.state.get().messages.length === 2)
  expect(chat.state.get().messages.map(({ role, isUnsent }) => [role, isUnsent ?? false])).toEqual([
    ['ai', false],
    ['user', false],
  ])
})

test("a command result is shown only in its own archive, and clearing another archive doesn't delete it", async () => {
  // Leaves out plain text, so that only items such as command results remain.
  const kindsOf = ({ state }: TestChat) => state.get().messages.flatMap(({ kind }) => (kind === 'text' ? [] : kind))
  const chat = await openReadyChat()
  await apiPost('/chat/archive/create', { body: { model_id: '10001', name: '新的' } })
  await chat.loadChat()
  // The newest archive comes first in the list.
  const [second, first] = app.service.state.chatOf('20001', '10001').archives ?? []
  const switchTo = async (id = '') => {
    await apiPost('/chat/archive/switch', { body: { archive_id: id } })
    await chat.loadChat()
    await waitUntil(chat.commands, ({ commands, isRunning }) => commands.length > 0 && !isRunning)
  }
  // Started in the second archive and still running when the chat switches to the first, where its
  // result must not appear.
  const running = runCommand(chat)
  await moveOnUntil(() => requestsTo('/agent/commands/execute') === 1)
  await switchTo(first?.id)
  await running
  await moveOnUntil(() => !chat.commands.get().isRunning)
  expect(kindsOf(chat)).not.toContain('commandResult')
  await runCommand(chat)
  expect(kindsOf(chat)).toContain('commandResult')
  await chat.tools.clearChat()
  await waitUntil(chat.state, isReady)
  expect(kindsOf(chat)).toEqual([])
  await switchTo(second?.id)
  await waitUntil(chat.state, ({ messages }) => messages.some(({ kind }) => kind === 'commandResult'))
  // Clearing the first archive has left the result of the second one in place.
  expect(kindsOf(chat)).toEqual(['commandResult'])
})
