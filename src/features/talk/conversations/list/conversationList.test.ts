/*
 * Runs the conversation list against a simulated service and checks what the user sees while
 * requests succeed, are refused or lose their answer. The tests share one list and one service.
 * Most of them fill the service with `talkTo`, load the list with `openList`, add faults for
 * certain paths and then compare the rows. The parsing, time labels and arrangement of entries are
 * tested as plain functions.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { awaitConversationChanges } from '@/shared/conversationChanges'
import { unknownDelistedChat } from '@/shared/delistedChats'
import { conversationTimeLabel, parseConversationItem, parseConversationPage, parseSystemItem } from './conversation'
import { conversationList } from './conversationList'
import { arrangeEntries, findEntries, type ListEntry } from './listEntries'

const app = runTestService()

/** Gives the user chats with `count` agents, newest first. */
function talkTo(count: number) {
  const { chats } = app.service.state
  // Empties the existing array instead of replacing it, so `chats` stays the array that the
  // service uses.
  chats.length = 0
  for (let place = 0; place < count; place++) {
    // Each chat is a minute older than the one before, so agent 30000 comes first and row n
    // belongs to agent 30000 + n.
    const createdAt = Date.now() - place * 60_000
    const messages = [{ id: `m${place}`, from: 'agent' as const, text: `第${place}句`, createdAt }]
    chats.push({ userId: '20001', agentId: String(30_000 + place), unread: 0, messages })
  }
}

async function openList() {
  const list = conversationList
  await list.refresh()
  // Reads the state at each call. The same `ids` and `at` therefore show the rows before and after
  // a change.
  const ids = () => list.state.get().items.map(({ id }) => id)
  const at = (place: number) => {
    const item = list.state.get().items[place]
    if (!item) throw new Error(`there is no row ${place}`)
    return item
  }
  return { list, ids, at }
}

test('reads conversations with missing or unusual fields, and skips entries that are not agents', () => {
  // Null counts as missing and gets the default name, but an empty name stays empty.
  const names = [{ model_name: null }, { model_name: '' }].map((object) => parseConversationItem(object).title)
  expect(names).toEqual(['智能体', ''])
  // `pinned: 1` isn't accepted, because just the value true pins a row. The unread count may be a
  // text.
  const item = parseConversationItem({ unread: '3', pinned: 1, card_type: ' live ', model_avatar_url: '' })
  expect(item).toMatchObject({ unread: 3, pinned: false, cardType: 'LIVE', avatarUrl: undefined, preview: '暂无消息' })
  // One entry of four is left: type '1' belongs to another list, `{}` has no id, and 'x' is no
  // object.
  const page = parseConversationPage({
    items: [{ model_id: 1 }, { model_id: 2, type: '1' }, {}, 'x'],
    has_more: 'TRUE',
  })
  expect([page.items.map(({ id }) => id), page.hasMore]).toEqual([['1'], true])
  expect([parseSystemItem({}), parseSystemItem({ un_read: 'x' })]).toMatchObject([
    undefined,
    { id: 'system_message', title: '系统消息', preview: '暂无系统消息', unread: 0 },
  ])
})

// The fixed "now" is noon on January 1, 2026. December 31 is still yesterday across the change of
// year, December 30 needs its year, and texts that can't be parsed come back as they are.
test.each([
  ['2026-01-01T09:05:00', '09:05'],
  ['2025-12-31 23:59:00', '昨天'],
  ['2025-12-30', '2025-12-30'],
  ['2026-03-07', '03-07'],
  ['刚刚', '刚刚'],
  ['', ''],
])('on January 1, the time "%s" is shown as "%s"', (text, label) =>
  expect(conversationTimeLabel(text, new Date(2026, 0, 1, 12))).toBe(label),
)

test('a pin is shown at once, and undone without affecting other pins if the service refuses it', async () => {
  talkTo(5)
  const { list, ids, at } = await openList()
  // `times: 1` refuses just the first pin, so the second one goes through.
  app.service.faults.add({
    path: '/message/conversation-pin',
    times: 1,
    refuse: { code: 400, message: '最多置顶 3 个' },
  })
  // The expectation is attached before anything is awaited, so the rejection never goes unhandled
  // while the next lines run.
  const refused = expect(list.togglePin(at(2))).rejects.toThrow('最多置顶 3 个')
  expect([ids()[0], at(0).pinned]).toEqual(['30002', true])
  // With 30002 moved to the top for now, row 4 is still 30004.
  await list.togglePin(at(4))
  await refused
  // Undoing the first pin puts 30002 back between its neighbours and leaves 30004 on top.
  // Restoring a copy of the whole old list would have lost the second pin.
  expect(ids()).toEqual(['30004', '30000', '30001', '30002', '30003'])
  await list.refresh()
  expect([ids()[0], at(0).pinned]).toEqual(['30004', true])
})

test('a conversation disappears only after the service has deleted it, and the next pages skip none', async () => {
  talkTo(45)
  const { list, ids, at } = await openList()
  app.service.faults.add({ path: '/model/deleteConversation', times: 1, refuse: { code: 500 } })
  // A refused deletion leaves all 20 rows of the first page.
  expect([await list.remove(at(3)), ids().length]).toEqual(['failed', 20])
  expect(await list.remove(at(3))).toBe('deleted')
  // The row goes a moment after the answer, when its closing time is over, so the test has to
  // poll.
  await expect.poll(() => ids().includes('30003')).toBe(false)
  await list.loadMore()
  await list.loadMore()
  // 45 chats less the deleted one. The deletion moves the later chats up by one on the service,
  // and a fixed page offset would skip one of them here.
  expect(ids()).toHaveLength(44)
})

test('a chat can wait until its conversation is deleted, which succeeds even if the answer is lost', async () => {
  talkTo(45)
  const { list, ids, at } = await openList()
  await list.loadMore()
  app.service.faults.add({ path: '/model/deleteConversation', times: 1, delay: 50, loseAnswer: true })
  // Row 30 is on the second page, so the check after the lost answer has to look beyond the first
  // one.
  const row = at(30)
  const removing = list.remove(row)
  // The mark is set before the request is answered, which blocks the row at once.
  expect(list.deleting.get().get(row.id)).toBe('asked')
  await expect.poll(() => app.service.seen.some(({ path }) => path === '/model/deleteConversation')).toBe(true)
  // Resolves after the deletion has landed, as the next line shows with 44 chats left on the
  // service.
  await awaitConversationChanges(row.id)
  expect(app.service.state.chats).toHaveLength(44)
  // the answer was lost, but the service has done it
  expect(await removing).toBe('deleted')
  await expect.poll(() => ids().includes(row.id)).toBe(false)
})

test('a conversation stays pinned if the answer of the service is lost', async () => {
  talkTo(5)
  const { list, at } = await openList()
  app.service.faults.add({ path: '/message/conversation-pin', times: 1, loseAnswer: true })
  // Would throw if the lost answer were taken for a refusal.
  await list.togglePin(at(2))
  expect(at(0)).toMatchObject({ id: '30002', pinned: true })
})

test('the number of unread messages disappears only after the service has marked the chat as read', async () => {
  // Without `talkTo`, the list shows the chats the service already has. Its first row must have
  // one unread message.
  const { list, at } = await openList()
  app.service.faults.add({ path: '/message/markChatRead', times: 1, refuse: { code: 500 } })
  await list.markRead(at(0))
  expect(at(0).unread).toBe(1)
  await list.markRead(at(0))
  expect(at(0).unread).toBe(0)
})

test("the system row and the chats with delisted agents stay visible if they can't be reloaded", async () => {
  const { list } = await openList()
  const shown = () => [list.system.get()?.title, list.delisted.get().items.length]
  expect(shown()).toEqual(['海港节的烟火', 2])
  // Has no `times`, so both requests keep failing during the renewal.
  for (const path of ['/message/getSystemMessageList', '/message/hidden-conversations'])
    app.service.faults.add({ path, refuse: { code: 500 } })
  await list.renew()
  expect(shown()).toEqual(['海港节的烟火', 2])
})

test('the list is emptied when another user signs in', async () => {
  const { ids } = await openList()
  expect(ids().length).toBeGreaterThan(0)
  await app.signIn('13800000002')
  expect([conversationList.state.get().items, conversationList.delisted.get().items]).toEqual([[], []])
})

/**
 * Writes an entry as a short text: headings in brackets, conversations by title, delisted chats as
 * a minus with the agent's id.
 */
const textOf = (entry: ListEntry) =>
  'label' in entry ? `[${entry.label}]` : 'item' in entry ? entry.item.title : `-${entry.delisted.agentId}`

test('pinned chats have their own section, and the search also finds chats with delisted agents', () => {
  // The name has capitals and the searches below don't match its case, to show that case is
  // ignored.
  const chat = (id: number, pinned = false, preview = '') =>
    parseConversationItem({ model_id: id, model_name: `AB${id}`, last_message: preview, pinned })
  const listed = {
    system: parseSystemItem({ title: '系统' }),
    items: [chat(1, true), chat(2, false, 'Xyz'), chat(3)],
    delisted: [unknownDelistedChat('3', 'ORDINARY'), { ...unknownDelistedChat('9', 'ORDINARY'), lastMessage: 'xyz' }],
    hasMore: false,
  }
  // Agent 3 is in both lists and appears once, as the ordinary AB3. The next line empties the
  // items, and then it appears as -3.
  expect(arrangeEntries(listed).map(textOf)).toEqual(['[置顶]', 'AB1', '[其他消息]', '系统', 'AB2', 'AB3', '-9'])
  expect(arrangeEntries({ ...listed, items: [], system: undefined }).map(textOf)).toEqual(['[全部消息]', '-3', '-9'])
  const found = (query: string) => findEntries(listed, query).map(textOf)
  // 'XYZ ' is trimmed and finds AB2 by its preview and -9 by its last message. A blank query
  // matches everything, and the results have no headings.
  expect([found('ab'), found('XYZ '), found('没有'), found(' ')]).toEqual([
    ['AB1', 'AB2', 'AB3'],
    ['AB2', '-9'],
    [],
    ['系统', 'AB1', 'AB2', 'AB3', '-9'],
  ])
})
