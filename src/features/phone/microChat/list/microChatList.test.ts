/*
 * Runs the list and its page against a test service that holds conversations, drafts and agents in
 * `app.service.state`, records requests in `seen`, and can refuse, delay or lose answers through
 * `faults`. A test usually loads a fresh list with `open`, changes something through the list or
 * directly in the service's state, and then compares the rows with what the service holds. Home
 * screen calls and toasts are mocked, so tests count them instead of showing anything. Reloads
 * that the list or page starts by itself aren't returned to the caller, so tests poll for their
 * results with `vi.waitFor`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import * as phone from '@/platform/homeScreen'
import { putDraft } from '@/shared/microChat/api'
import { chatRoad } from '@/shared/microChat/roads'
import * as feedback from '@/ui/feedback'
import { previewOf } from './conversationEntry'
import { arrangeList, createListPage } from './listPage'
import { createMicroChatList, type MicroChatList } from './microChatList'

// Only `showToast` is replaced. The rest of the module stays real, so `tellFailure` and the others
// still work.
vi.mock('@/ui/feedback', async (load) => ({ ...(await load<typeof feedback>()), showToast: vi.fn() }))
vi.mock('@/platform/homeScreen', () => ({ writeHomePanel: vi.fn(), publishTargets: vi.fn() }))

const app = runTestService()
beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  // Clears the recorded calls, so that a test counts only its own toasts and panel updates. The
  // silent `console.debug` above keeps its implementation.
  vi.clearAllMocks()
})

const [CHATS, GROUPS] = ['/phone/getQQConnectList', '/deziv/group/list']
/**
 * The expected order after a load. 深夜不打烊 and 三缺一 are groups, the other six are chats with agents.
 */
const LISTED = ['沈砚', '深夜不打烊', '便利店小满', '陈皮', '季老师', '渡鸦七号', '三缺一', '林惊蛰']

const namesIn = (list: MicroChatList) => list.state.get().entries.map(({ name }) => name)
/**
 * Look an entry up again after each change: the list replaces its entries, so one found earlier
 * keeps its old pin, draft and messages.
 */
const entryIn = (list: MicroChatList, name: string) =>
  list.state.get().entries.find((entry) => entry.name === name) ?? expect.unreachable()
/**
 * Creates a separate list instead of using the shared `microChatList`, so no rows or drafts are
 * carried over from an earlier test.
 */
async function open() {
  const list = createMicroChatList()
  await list.load()
  return list
}
function openPage(list: MicroChatList) {
  // The page counts as the top one, because `createListPage` ignores news while its page isn't
  // current.
  const page = createPageLife('page', '/', { isTop: () => true, close() {}, changed() {} })
  return createListPage(page, list)
}

test("the loaded chats are shown on the device's home screen, and rows whose request fails stay in the list", async () => {
  const list = await open()
  expect(namesIn(list)).toEqual(LISTED)
  const values = expect.objectContaining({ sim_widget_name: '沈砚', sim_widget_unread: 1 })
  expect(phone.writeHomePanel).toHaveBeenCalledExactlyOnceWith(values)
  // Six chats are loaded, but `publishEntries` passes on only the first four.
  expect(vi.mocked(phone.publishTargets).mock.calls[0]?.[0]).toHaveLength(4)

  app.service.faults.add({ path: GROUPS, times: 2, refuse: { code: 500, message: '群聊维护中' } })
  expect(await list.load()).toMatchObject({ message: '群聊维护中' })
  expect(namesIn(list)).toEqual(LISTED)
  app.service.faults.add({ path: CHATS, times: 1, refuse: { code: 500, message: '维护中' } })
  // The chats' error is looked at before the groups' error, so this message is the result even if
  // the groups are refused in the same load.
  expect(await list.load()).toMatchObject({ message: '维护中' })
  expect(namesIn(list)).toEqual(LISTED)
  // The first two loads brought the chats and updated the panel. The third didn't, although the
  // old rows are still shown.
  expect(phone.writeHomePanel).toHaveBeenCalledTimes(2)
})

test('when only the groups can be loaded, the list is marked as partial and the home screen is not updated', async () => {
  app.service.faults.add({ path: CHATS, times: 1, refuse: { code: 502 } })
  const list = await open()
  // No earlier load has brought any chats, so there are no rows to keep and only the two groups
  // appear.
  expect(namesIn(list)).toEqual(['深夜不打烊', '三缺一'])
  expect(list.state.get().isPartial).toBe(true)
  expect(phone.writeHomePanel).not.toHaveBeenCalled()
  await list.load()
  expect([namesIn(list), list.state.get().isPartial]).toEqual([LISTED, false])
})

test('a load that started before a conversation was pinned does not unpin it', async () => {
  const list = await open()
  let goOn = () => {}
  const until = new Promise<void>((resolve) => {
    goOn = resolve
  })
  // Holds back the groups' answer once. When the list fetches again because of the pin, that
  // second request isn't delayed.
  app.service.faults.add({ path: GROUPS, times: 1, until })
  const loading = list.load()
  // The first request for chats came from `open`, the second from this load. Once both are seen,
  // the load is under way before the pin is sent.
  await vi.waitFor(() => expect(app.service.seen.filter(({ path }) => path === CHATS)).toHaveLength(2))
  await list.togglePin(entryIn(list, '林惊蛰'))
  expect(namesIn(list)[0]).toBe('林惊蛰')
  goOn()
  await loading
  // The pin raised the list's count of changes, so the load dropped its first answer and fetched
  // again before showing rows.
  expect(namesIn(list)[0]).toBe('林惊蛰')
  // The entry must be a fresh one, since `togglePin` sends the opposite of the entry's own
  // `isPinned`. The entry from before the first pin would pin it again.
  await list.togglePin(entryIn(list, '林惊蛰'))
  expect(entryIn(list, '林惊蛰').isPinned).toBe(false)
})

test('a conversation shows as pinned even if the answers to pinning it are lost', async () => {
  const list = await open()
  app.service.faults.add({ path: '/deziv/chat/pin', times: 2, loseAnswer: true })
  await expect(list.togglePin(entryIn(list, '林惊蛰'))).rejects.toThrow()
  // After an error that isn't a refusal, the list loads again without waiting for it, and that
  // load brings the pin that the service did carry out.
  await vi.waitFor(() => expect(entryIn(list, '林惊蛰').isPinned).toBe(true))
})

test('a draft appears in the list at once, and is deleted with its conversation', async () => {
  const list = await open()
  const { targetId } = entryIn(list, '陈皮')
  await putDraft({
    draftType: 'CHAT',
    targetId,
    content: '明天',
    clientRevision: 5,
    displayName: null,
    avatarUrl: null,
  })
  expect(entryIn(list, '陈皮').draft?.content).toBe('明天')
  await list.load()
  expect(entryIn(list, '陈皮').draft?.content).toBe('明天')
  // The entry that is passed has to carry the draft, because `remove` deletes only a draft that it
  // finds on the entry.
  await list.remove(entryIn(list, '陈皮'))
  await list.load()
  expect(namesIn(list)).not.toContain('陈皮')
  // Deleting a draft means saving it with empty text and a higher revision, so the service still
  // has one record.
  expect(app.service.state.phone.draftsOf('20001')).toMatchObject([{ content: '' }])
})

test('cleared conversations stay in the list without messages, which the service deletes as well', async () => {
  const list = await open()
  await list.clear(entryIn(list, '三缺一'))
  const ids = ['便利店小满', '陈皮'].map((name) => entryIn(list, name).targetId)
  await list.clearAll(ids)
  for (const name of ['便利店小满', '陈皮', '三缺一'])
    expect([previewOf(entryIn(list, name)), entryIn(list, name)]).toMatchObject(['', { lastTime: '', unreadCount: 0 }])
  for (const id of ids) expect(app.service.state.phone.friendOf('20001', id).messages).toEqual([])
  // `clearAll` announces the change for each chat separately, but all of them share one request.
  expect(app.service.seen.filter(({ path }) => path.endsWith('/batch/clear'))).toHaveLength(1)
})

test("the list shows an agent's reply to a transfer even if the chat was closed before", async () => {
  const list = await open()
  openPage(list)
  // Joins the load that opening the page has started. Otherwise that load might bring the reply,
  // and the test would pass without the page noticing it.
  await list.load()
  const { phone: world } = app.service.state
  await chatRoad.deeds?.send({ place: 'sim:10005', key: 'transfer' }, async () => {
    world.say(world.friendOf('20001', '10005'), '10005', '收下了')
  })
  await vi.waitFor(() => expect(entryIn(list, '季老师').lastMessage).toBe('收下了'))
})

test('the chat with an agent that was taken down is listed until the user hides it', async () => {
  const list = await open()
  const rows = () => arrangeList(list.state.get(), { query: '阿白', selected: undefined })
  // `load` doesn't wait for the chats that were taken down, so they may arrive after `open` has
  // returned.
  await vi.waitFor(() => expect(rows()).toMatchObject([{ delisted: { name: '阿白' } }]))
  const [chat] = list.state.get().delisted
  if (chat) await list.hideDelisted(chat)
  expect(rows()).toEqual([])
  await list.load()
  // Gives that separate request time to finish. Without the pause, the check could pass before the
  // hidden chat had a chance to come back.
  await new Promise((done) => setTimeout(done, 50))
  expect(rows()).toEqual([])
})

test('at most 100 chats can be selected, and no groups', async () => {
  const { phone: world, agents } = app.service.state
  const [model] = agents.values()
  // 120 new friends are more than the limit of 100, whatever other chats there are.
  for (let id = 0; id < 120 && model; id++) {
    agents.set(`9${id}`, { ...model, id: `9${id}`, name: `新朋友${id}` })
    world.befriend('20001', `9${id}`)
  }
  const list = await open()
  const page = openPage(list)
  page.startSelecting()
  const rows = arrangeList(list.state.get(), page.state.get())
  expect(rows.filter((row) => 'conversation' in row && row.conversation.isGroup)).toEqual([])
  page.toggleAll()
  expect(page.state.get().selected?.size).toBe(100)
  expect(feedback.showToast).toHaveBeenCalledWith('已选择前100个单聊')
  // Finds a chat beyond the first 100. Toggling it must leave the selection as it is and show the
  // limit.
  const left = list.state
    .get()
    .entries.find((entry) => !entry.isGroup && !page.state.get().selected?.has(entry.targetId))
  if (left) page.toggle(left)
  expect(feedback.showToast).toHaveBeenLastCalledWith('单次最多选择100个单聊')
  page.search('沈砚')
  page.toggleAll()
  expect(page.state.get().selected?.size).toBe(100)
  // The search leaves one row, which isn't selected yet: 100 + 1 = 101 is over the limit, so the
  // third toast appears. Had 沈砚 been selected already, `toggleAll` would have unselected it and
  // left 99.
  expect(feedback.showToast).toHaveBeenCalledTimes(3)
})
