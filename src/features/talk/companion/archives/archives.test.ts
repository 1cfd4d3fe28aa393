/*
 * Runs the archives logic against a test service, with ready answers instead of dialogs. The tests
 * look at the state of the holder, the current toast, the calls of the callbacks, and what the
 * service has received or stored. Faults are added for a path and a number of calls, to play
 * through refusals, lost answers and late arrivals.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runFastClock } from '@/core/fastClock'
import type { Page } from '@/core/router'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import type { ConversationArchive } from '@/shared/archives'
import { followConversationChanges } from '@/shared/conversationChanges'
import { toastSlot } from '@/ui/feedback/slots'
import { type ArchiveQuestions, createConversationArchives } from './conversationArchives'
import { summarizePersona } from './personaSummary'

const app = runTestService()
runFastClock()
beforeEach(() => toastSlot.clear())

/**
 * By default no question is cancelled; a test replaces single answers. The result holds the
 * methods of the archives and both spies side by side.
 */
function openArchives(answers: Partial<ArchiveQuestions> = {}, page?: Page) {
  const yes = async () => true
  const ask = {
    nameNew: async () => '',
    rename: async () => '雨夜',
    confirmOpen: yes,
    confirmDelete: yes,
    editPersona: yes,
  }
  const calls = { onConversationChanged: vi.fn(), onActivePersonaChanged: vi.fn() }
  return { ...createConversationArchives({ agentId: '10001', page, ...calls }, { ...ask, ...answers }), ...calls }
}
const said = () => toastSlot.get()?.text
const posts = () => app.service.seen.filter(({ method }) => method === 'POST')
const chat = () => app.service.state.chatOf('20001', '10001').messages

test('the user can start, open and rename archives, and delete all except the open one', async () => {
  const archives = openArchives()
  await archives.load()
  expect(archives.state.get()).toMatchObject({ archives: [], failed: false })
  const old = chat().length
  // Both calls pass the first check, because no flag is set while the name is asked. The first to
  // go on sets `creating`, and the check after the question stops the other, so one request is
  // sent.
  await Promise.all([archives.startNew(), archives.startNew()])
  expect([posts().length, posts()[0]?.body, chat().length]).toEqual([1, { model_id: '10001' }, 1])
  expect([archives.onConversationChanged.mock.calls.length, said()]).toEqual([1, '新对话已开启'])

  await archives.load()
  const [newest, first] = archives.state.get().archives as [ConversationArchive, ConversationArchive]
  // This one is already open, so nothing happens. Only the next line raises the count from 1 to 2.
  await archives.open(newest)
  await archives.open(first)
  expect([chat().length, archives.onConversationChanged.mock.calls.length]).toEqual([old, 2])
  await archives.rename(newest)
  expect([said(), archives.state.get().archives[0]?.name]).toEqual(['已改名为「雨夜」', '雨夜'])
  // `remove` goes by the flag of the object it gets, not by the list. `newest` was read before the
  // switch and still says that it is open, so the flags are set by hand here and below.
  await archives.remove({ ...first, isActive: true })
  expect(said()).toBe('正在聊的档案不能删除，先切换到别的档案')
  await archives.remove({ ...newest, isActive: false })
  expect(archives.state.get().archives).toHaveLength(1)
})

test('starting a new conversation reloads other open chats with the agent, but not the one that started it', async () => {
  const openChat = (id: string) => createPageLife(id, '/chat', { isTop: () => true, close() {}, changed() {} })
  const [page, other] = [openChat('asks'), openChat('other')]
  const reload = vi.fn()
  followConversationChanges('10001', page, () => reload('asks'))
  followConversationChanges('10001', other, () => reload('other'))
  // The page that asks isn't told to reload like the others, because its own
  // `onConversationChanged` does that.
  await openArchives({}, page).startNew()
  expect(reload.mock.calls).toEqual([['other']])
  for (const chat of [page, other]) chat.end()
})

test('the chat reloads if the answer to starting a conversation is lost, but not if the service refuses', async () => {
  const archives = openArchives()
  await archives.load()
  // The conversation starts although the answer is lost. Its id isn't in the list loaded before,
  // which shows that the request got through.
  app.service.faults.add({ path: '/chat/archive/create', times: 1, loseAnswer: true })
  await archives.startNew()
  expect([archives.onConversationChanged.mock.calls.length, said()]).toEqual([1, '新对话已开启'])
  app.service.faults.add({ path: '/chat/archive/create', times: 1, refuse: { code: 400, message: '档案已满' } })
  await archives.startNew()
  expect([archives.onConversationChanged.mock.calls.length, said()]).toEqual([1, '档案已满'])
  // neither answer tells which conversation is open now, so the chat must reload
  app.service.faults.add({ path: '/chat/archive/create', times: 1, loseAnswer: true })
  // Now the check for the open conversation fails as well, so the outcome stays unclear.
  app.service.faults.add({ path: '/chat/archive/list', times: 1, refuse: { code: 500, message: '' } })
  await archives.startNew()
  expect(archives.onConversationChanged).toHaveBeenCalledTimes(2)
})

test('a new conversation that starts after a gateway has given up is shown, so that messages go where the user sees them', async () => {
  const archives = openArchives()
  await archives.load()
  // The request takes effect 3 seconds late, so a single check right after the failure would still
  // find the old conversation.
  app.service.faults.add({ path: '/chat/archive/create', times: 1, arrivesAfter: 3000 })
  await archives.startNew()
  expect([archives.onConversationChanged.mock.calls.length, said()]).toEqual([1, '新对话已开启'])
})

test('a failed change of the conversation is reported even if another tab has opened a different one', async () => {
  const archives = openArchives()
  for (let round = 0; round < 2; round++) {
    await archives.startNew()
    await archives.load()
  }
  const [, second, first] = archives.state.get().archives as [unknown, ConversationArchive, ConversationArchive]
  // A second holder plays the other tab. The open conversation is then neither `first` nor missing
  // from the known list, so neither check below mistakes the change for a success of its own.
  await openArchives().open(second)
  const fail = (path: string) =>
    app.service.faults.add({ path, times: 1, refuse: { code: 500, status: 503, message: '忙不过来' } })
  fail('/chat/archive/switch')
  await archives.open(first)
  expect(said()).toBe('忙不过来')
  fail('/chat/archive/create')
  await archives.startNew()
  expect(said()).toBe('忙不过来')
})

test('a list that fails to load is shown as failed, not as empty', async () => {
  const archives = openArchives()
  app.service.faults.add({ path: '/chat/archive/list', times: 1, refuse: { code: 500, message: '' } })
  await archives.load()
  // `load` sets `loading` before it fetches, and a failure in that state counts as failed whatever
  // the list holds.
  expect(archives.state.get().failed).toBe(true)
  await archives.startNew()
  await archives.load()
  expect(archives.state.get()).toMatchObject({ failed: false, archives: { length: 2 } })
})

test('summarizes a persona in a few words', () => {
  const persona = { custom: true, name: '', sex: '', prompt: '' } as const
  expect(summarizePersona({ ...persona, custom: false, name: '小雨' })).toBeUndefined()
  expect(summarizePersona(persona)).toBe('单独人设')
  expect(summarizePersona({ ...persona, sex: 'female' })).toBe('人设 · 女')
  expect(summarizePersona({ ...persona, prompt: '一二三四五 六七八九' })).toBe('人设 · 一二三四五 六七八九')
  // Cut after ten characters. The prompt above has exactly ten, counting the space, and stays
  // whole.
  expect(summarizePersona({ ...persona, prompt: '一二三四五六七八九十甲' })).toBe('人设 · 一二三四五六七八九十…')
})
