/*
 * Tests archiving against a test service whose state can be read and changed directly. Each test
 * gets a new page life with a mocked `close`, and `open` builds the archives with questions that
 * answer themselves. Faults added to the service lose, delay or refuse requests, which shows that
 * a conversation is archived once and that the user is told the true outcome. The last tests cover
 * paging and the reading of single messages.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { conversationMemories } from '#service/shared/conversationMemories'
import { runFastClock } from '@/core/fastClock'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import * as feedback from '@/ui/feedback'
import { fetchArchivedMessages } from './api'
import { readArchivedMessage } from './archive'
import { createChatArchives } from './chatArchives'

// Replaces only `showToast` and keeps the rest of the module, so `tellFailure` still runs and the
// texts it passes on can be checked.
vi.mock('@/ui/feedback', async (load) => ({ ...(await load<typeof feedback>()), showToast: vi.fn() }))

const app = runTestService()
runFastClock()
const AGENT = '10001'
const close = vi.fn()
let page: PageLife
beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  page = createPageLife('page', '/', { isTop: () => true, close, changed() {} })
})
afterEach(() => page.end())

/**
 * Looked up again on each call, so that a check made after archiving or restoring sees the current
 * conversation.
 */
const friend = () => app.service.state.phone.friendOf('20001', AGENT)
const toldLast = () => vi.mocked(feedback.showToast).mock.lastCall?.[0]

/**
 * By default the user gives no name, and the service then chooses one, such as 存档 1.
 */
async function open(name: string | undefined = '') {
  const chat = createChatArchives(page, AGENT, {
    nameNew: async () => name,
    rename: async () => '夏天',
    confirmLoad: async () => true,
    confirmDelete: async () => true,
  })
  // Loads the list first, so that saving can compare it with a later one to find the new archive.
  await chat.archives.ensure()
  return { chat, list: () => chat.archives.state.get().value ?? [] }
}

test('a conversation is archived and restored with its memory, and restoring archives the current one', async () => {
  // The texts are copied before saving, because archiving leaves the conversation without
  // messages.
  const said = friend().messages.map(({ text }) => text)
  const user = app.service.state.people.get('20001') ?? expect.unreachable()
  const memory = () => conversationMemories(app.service.state).of(user, `sim:${AGENT}`)
  memory().content = '我怕水。'
  const { chat, list } = await open()
  await chat.saveCurrent()
  expect([friend().messages, list()]).toMatchObject([[], [{ name: '存档 1', messageCount: said.length }]])
  expect(memory().content).toBe('')
  expect(toldLast()).toBe('已存档「存档 1」，新对话开始了')
  // the previous page is also told if the user goes back with the arrow
  await page.guards.ask()
  expect(close).toHaveBeenCalledWith('page', true)
  // Forgets the call made by the back guard, so that the later check of `close` can only be met by
  // `load`.
  close.mockClear()
  const [archive] = list()
  if (!archive) return expect.unreachable()
  await chat.rename(archive)
  expect(list()).toMatchObject([{ name: '夏天' }])

  // This message makes the current conversation worth archiving. Restoring therefore adds a second
  // archive, and after the first is removed the one left has a messageCount of 1.
  app.service.state.phone.say(friend(), AGENT, '新的开始')
  await chat.load(archive)
  expect(friend().messages.map(({ text }) => text)).toEqual(said)
  expect(memory().content).toBe('我怕水。')
  expect(close).toHaveBeenCalledWith('page', true)
  // `load` doesn't refresh the list itself, as it ends by closing the page.
  await chat.archives.refresh()
  expect(list()).toHaveLength(2)
  await chat.remove(archive)
  expect(list()).toMatchObject([{ messageCount: 1 }])
})

test('an archive counts as restored when the answer is lost, even if there was no conversation to archive', async () => {
  const { chat, list } = await open()
  // Saving empties the conversation, so the restore below creates no archive. Its success can be
  // recognized only by comparing the newest message of the chat with that of the archive.
  await chat.saveCurrent()
  app.service.faults.add({ path: '/deziv/chat/archive/load', times: 1, loseAnswer: true })
  await chat.load(list()[0] ?? expect.unreachable())
  expect(toldLast()).toBe('已读取「存档 1」')
})

const LOST = [{ loseAnswer: true }, { arrivesAfter: 3000 }]
test.each(LOST)('a conversation is archived once and the user is told so, despite %j', async (fault) => {
  const { chat, list } = await open('冬天')
  const path = '/deziv/chat/archive/save'
  app.service.faults.add({ path, times: 1, ...fault })
  await chat.saveCurrent()
  expect(toldLast()).toBe('已存档「冬天」，新对话开始了')
  expect(list()).toHaveLength(1)
  // A single request proves that the archive was found by looking at the list and not by saving
  // again, which would have made a second one.
  expect(app.service.seen.filter((request) => request.path === path)).toHaveLength(1)
})

test("nothing is archived while the list of archives can't be loaded, and the user can try again", async () => {
  const [list, save] = ['/deziv/chat/archive/list', '/deziv/chat/archive/save']
  // The first refusal meets the load in `open`, the second the look at the list before saving.
  // That look comes before the request, so nothing is saved.
  app.service.faults.add({ path: list, times: 2, refuse: { code: 500, message: '稍后再来' } })
  const { chat } = await open('冬天')
  await chat.saveCurrent()
  expect([toldLast(), app.service.seen.some(({ path }) => path === save)]).toEqual(['稍后再来', false])
  app.service.faults.add({ path: save, times: 1, loseAnswer: true })
  await chat.saveCurrent()
  expect(toldLast()).toBe('已存档「冬天」，新对话开始了')
})

test('archived messages come page by page, newest first', async () => {
  const { phone } = app.service.state
  friend().messages = []
  for (let index = 0; index < 120; index++) phone.say(friend(), index % 2 ? AGENT : '20001', `第${index}句`)
  const { chat, list } = await open()
  await chat.saveCurrent()
  const id = list()[0]?.id ?? ''
  const first = await fetchArchivedMessages(id)
  const second = await fetchArchivedMessages(id, first.cursor)
  const third = await fetchArchivedMessages(id, second.cursor)
  // The messages are numbered 0 to 119, so the pages hold 119 to 70, 69 to 20 and 19 to 0. The
  // last one has fewer than 50 messages, which sets `hasMore` to false.
  expect([first, second, third].map(({ items, hasMore }) => [items.length, hasMore, items[0]?.text])).toEqual([
    [50, true, '第119句'],
    [50, true, '第69句'],
    [20, false, '第19句'],
  ])
})

// Expected objects list only the fields that matter. The text 'true' in `isMe` doesn't make a
// message the user's own, a picture has text only with a caption, and a gift is spoken by nobody.
test.each([
  [
    { content: '早', isMe: 1 },
    { from: 'user', text: '早' },
  ],
  [
    { content: '早', isMe: 'true' },
    { from: 'agent', text: '早' },
  ],
  [
    { messageType: 'IMAGE', image: { url: '/a.jpg' } },
    { text: '', imageUrl: '/a.jpg' },
  ],
  [{ messageType: 'IMAGE', image: { url: '/a.jpg', caption: '海' } }, { text: '[图片] 海' }],
  [
    { message_type: 'sticker', sticker: { id: 's', name: '抱抱', imageUrl: '/s.png' } },
    { text: '', sticker: { name: '抱抱' } },
  ],
  [
    { messageType: 'STORE_GIFT', content: '{"productName":"围巾"}' },
    { from: 'nobody', text: '[礼物] 围巾' },
  ],
])('reads the archived message %j as %j', (fields, expected) =>
  expect(readArchivedMessage(fields)).toMatchObject(expected),
)
