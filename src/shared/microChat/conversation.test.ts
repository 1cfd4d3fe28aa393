import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { apiDelete } from '@/core/api'
import { breakConnection, moveOnUntil, passTime, runFastClock } from '@/core/fastClock'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import type * as network from '@/platform/network'
import type * as prefs from '@/platform/prefs'
import { devicePrefs } from '@/platform/prefs'
import { changeConversation } from '@/shared/conversationChanges'
import { bannerSlot } from '@/ui/feedback/slots'
import { type Conversation, openConversation } from './conversation'
import { parseSticker } from './records/sticker'
import { chatRoad, groupRoad, type Road } from './roads'

type HearTab = Parameters<typeof prefs.watchOtherTabs>[0]
const tabs = vi.hoisted(() => new Set<HearTab>())
vi.mock('@/platform/prefs', async (load) => ({
  ...(await load<typeof prefs>()),
  watchOtherTabs(hear: HearTab) {
    tabs.add(hear)
    return () => tabs.delete(hear)
  },
}))
const networkReturns = vi.hoisted(() => new Set<() => void>())
vi.mock('@/platform/network', async (load) => ({
  ...(await load<typeof network>()),
  onNetworkReturn(hear: () => void) {
    networkReturns.add(hear)
    return () => networkReturns.delete(hear)
  },
}))
const loseNetwork = () => vi.stubGlobal('navigator', { onLine: false })
const findNetwork = () => {
  vi.unstubAllGlobals()
  for (const hear of networkReturns) hear()
}

const app = runTestService()
runFastClock()
const pages = new Set<PageLife>()
const tell = vi.fn()
beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  // The last test's clock was ahead. Without this, its network would return in the middle of this test.
  findNetwork()
})
afterEach(async () => {
  for (const page of pages) page.end()
  pages.clear()
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

/** Opens a chat. With `isNew`, it has no messages. */
async function open(road: Road = chatRoad, isNew = true) {
  const id = road === groupRoad ? groupOf().id : friendOf().agent.id
  if (isNew) (road === groupRoad ? groupOf() : friendOf()).messages = []
  const page = createPageLife(`page-${pages.size}`, '/', { isTop: () => true, close() {}, changed() {} })
  pages.add(page)
  const chat = openConversation(page, { ...road, tellRefusal: tell }, id, () => ({ name: '阿白' }))
  await moveOnUntil(() => chat.state.get().status === 'success')
  return { ...chat, page }
}
const firstOf = <T>([first]: readonly T[]): T => first ?? expect.unreachable()
const friendOf = () => firstOf(app.service.state.phone.friendsOf('20001'))
const groupOf = () => firstOf(app.service.state.phone.groupsOf('20001'))
const rest = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))
const isIdle = ({ state }: Conversation) => !state.get().isBusy
const read = ({ state }: Conversation) => state.get().messages.map(({ content }) => content)
/** Whether the service has replies and the chat shows all of them. */
const isAnswered = (chat: Conversation, road: Road = chatRoad) => {
  const { length } = (road === groupRoad ? groupOf() : friendOf()).messages
  return length > 1 && read(chat).length === length
}
/** For checks that don't depend on the replies, which vary in text and number. */
const countOf = (chat: Conversation, text: string) => read(chat).filter((content) => content === text).length
const say = (chat: Conversation, text: string) => {
  chat.input.set(text)
  return chat.sendText()
}
/** The number of payments so far. */
const payments = () => app.service.state.people.get('20001')?.purse.ledger('energy').length ?? 0

const roads = [
  { road: chatRoad, path: '/deziv/chat/send' },
  { road: groupRoad, path: '/deziv/group/*' },
]

test.each(roads)(
  '$road.scope: a text sent twice is two messages, and a lost answer or a refusal adds no extra one',
  async ({ road, path }) => {
    const chat = await open(road)
    const earlier = payments()
    await say(chat, '好')
    expect(read(chat)).toEqual(['好'])
    await moveOnUntil(() => read(chat).length === 2)
    const [, first] = read(chat)
    // All replies are loaded, but appear one by one. A reload must not show the others early.
    await chat.load()
    expect(read(chat)).toEqual(['好', first])
    await moveOnUntil(() => isIdle(chat))
    app.service.faults.add({ path, times: 1, loseAnswer: true })
    void say(chat, '好')
    await moveOnUntil(() => isIdle(chat))
    expect([countOf(chat, '好'), chat.input.get(), payments() - earlier]).toEqual([2, '', 2])

    app.service.faults.add({ path, times: 1, refuse: { code: 40201, message: '能量不足' } })
    const refused = say(chat, '好')
    chat.input.set('还有')
    await refused
    // the refused text is in the input, and not in the chat
    expect([countOf(chat, '好'), chat.input.get(), tell.mock.lastCall?.[0].code]).toEqual([2, '好\n还有', 40201])
    await say(chat, '好')
    await moveOnUntil(() => isIdle(chat))
    expect([countOf(chat, '好'), payments() - earlier]).toEqual([3, 3])
  },
)

test.each(roads)(
  '$road.scope: a refused message returns to the input within a minute, even if the refusal was lost',
  async ({ road, path }) => {
    const chat = await open(road)
    const earlier = payments()
    // the connection breaks after the service has received the whole request
    app.service.faults.add({ path, method: 'POST', times: 1, cutAfter: 0 })
    void say(chat, '#拒绝 400')
    expect(await moveOnUntil(() => chat.input.get() !== '')).toBeLessThan(60)
    expect([chat.input.get(), chat.state.get().isTyping, payments() - earlier]).toEqual(['#拒绝 400', false, 0])
    expect(bannerSlot.get()?.title).toBe('上一条没有发送成功')
  },
)

test.each(roads)(
  '$road.scope: messages written offline are sent once and in order when the network returns',
  async ({ road, path }) => {
    const chat = await open(road)
    const earlier = payments()
    loseNetwork()
    const said = ['我到巷口了', '在吗', '在吗']
    const deleted = '算了'
    for (const text of [deleted, ...said]) {
      breakConnection(path.replace('*', ''))
      await say(chat, text)
      await rest(1000)
    }
    const own = () => chat.state.get().messages.filter(({ isMine }) => isMine)
    chat.discard(own().find(({ content }) => content === deleted)?.id ?? '')
    expect(own().map(({ sendStatus }) => sendStatus)).toEqual(['WAITING', 'WAITING', 'WAITING'])
    expect([chat.input.get(), payments() - earlier]).toEqual(['', 0])
    // the first message fails again, and the others must not overtake it
    breakConnection(path.replace('*', ''))
    findNetwork()
    await rest(1000)
    findNetwork()
    await moveOnUntil(() => own().every(({ sendStatus }) => sendStatus === 'SUCCESS'))
    await passTime(60_000)
    expect([own().map(({ content }) => content), payments() - earlier]).toEqual([said, 3])
  },
)

test.each(roads)(
  '$road.scope: messages written offline are sent even after the chat was closed',
  async ({ road, path }) => {
    const chat = await open(road)
    const earlier = payments()
    const said = ['我到巷口了', '在吗', '先上去了']
    loseNetwork()
    for (const text of said) {
      breakConnection(path.replace('*', ''))
      await say(chat, text)
    }
    chat.page.end()
    await passTime(60_000)
    findNetwork()
    const { messages } = road === groupRoad ? groupOf() : friendOf()
    const own = () => messages.filter(({ from }) => from === '20001').map(({ text }) => text)
    await moveOnUntil(() => own().length === said.length)
    expect([own(), payments() - earlier]).toEqual([said, said.length])
  },
)

test.each(roads)(
  '$road.scope: messages that waited over an hour for the network return to the input',
  async ({ road, path }) => {
    const chat = await open(road)
    loseNetwork()
    for (const text of ['我到巷口了', '在吗']) {
      breakConnection(path.replace('*', ''))
      await say(chat, text)
    }
    vi.setSystemTime(Date.now() + 3_900_000)
    breakConnection(path.replace('*', ''))
    await say(chat, '先上去了')
    expect([read(chat), chat.input.get()]).toEqual([['先上去了'], '我到巷口了\n在吗'])
  },
)

test('an offline message that has returned to the input is no longer shown in the chat', async () => {
  const chat = await open()
  loseNetwork()
  breakConnection('/deziv/chat/send')
  await say(chat, '我到巷口了')
  expect(chat.state.get().messages).toMatchObject([{ content: '我到巷口了', sendStatus: 'WAITING' }])
  vi.advanceTimersByTime(3_600_000)
  expect([read(chat), chat.input.get()]).toEqual([[], '我到巷口了'])
})

test('a message that is refused after a restart shows a banner, and does not block the next one', async () => {
  const chat = await open()
  loseNetwork()
  for (const text of ['#拒绝 500', '在吗']) {
    breakConnection('/deziv/chat/send')
    await say(chat, text)
  }
  chat.page.end()
  await app.signIn('20003')
  findNetwork()
  await app.signIn('20001')
  const { messages } = friendOf()
  await moveOnUntil(() => messages.some(({ text }) => text === '在吗'))
  expect(bannerSlot.get()).toMatchObject({ title: '有一条消息没有发出去' })
  const next = await open(chatRoad, false)
  await moveOnUntil(() => next.input.get() !== '')
  expect(next.input.get()).toBe('#拒绝 500')
})

test.each(roads)(
  '$road.scope: a returned message that had arrived leaves the input again, and is paid for only once',
  async ({ road, path }) => {
    const chat = await open(road)
    const earlier = payments()
    app.service.faults.add({ path, method: 'POST', times: 1, loseAnswer: true })
    const offline = ['/deziv/chat/turn', path].map((lookUp) =>
      app.service.faults.add({ path: lookUp, method: 'GET', refuse: { code: 500, status: 503 } }),
    )
    void say(chat, '好')
    await moveOnUntil(() => chat.input.get() === '好')
    for (const end of offline) end()
    await moveOnUntil(() => isAnswered(chat, road))
    expect([read(chat)[0], chat.input.get(), payments() - earlier]).toEqual(['好', '', 1])
  },
)

test.each(roads)(
  '$road.scope: a message whose connection hangs is answered within a minute, and is paid for only once',
  async ({ road, path }) => {
    const chat = await open(road)
    const earlier = payments()
    app.service.faults.add({ path, method: 'POST', times: 1, delay: Number.POSITIVE_INFINITY })
    void say(chat, '好')
    expect(await moveOnUntil(() => read(chat).length > 1)).toBeLessThan(60)
    await moveOnUntil(() => isIdle(chat))
    expect([read(chat).filter((text) => text === '好').length, chat.input.get(), payments() - earlier]).toEqual([
      1,
      '',
      1,
    ])
  },
)

test.each(roads)(
  '$road.scope: the user can send another message while a reply takes more than a minute',
  async ({ road }) => {
    const chat = await open(road)
    const earlier = payments()
    void say(chat, '#慢 80')
    expect(await moveOnUntil(() => isIdle(chat))).toBeLessThan(60)
    void say(chat, '不急')
    await moveOnUntil(() => read(chat).length > 2)
    // the message that is still waiting for its answer keeps its position
    expect(read(chat).slice(0, 2)).toEqual(['#慢 80', '不急'])
    await moveOnUntil(() => road.outbox.state.get().length === 0 && isIdle(chat))
    const said = read(chat)
    await chat.load()
    expect(said).toEqual(read(chat))
    expect([said.filter((text) => text === '#慢 80').length, payments() - earlier]).toEqual([1, 2])
  },
)

test.each(roads)(
  '$road.scope: a slow reply arrives after the app was restarted, and is paid for only once',
  async ({ road, path }) => {
    const chat = await open(road)
    const earlier = payments()
    void say(chat, '#慢 60')
    const isAsked = (request: { path: string }) =>
      request.path.startsWith(path.replace('*', '')) && request.path.endsWith('send')
    await moveOnUntil(() => app.service.seen.some(isAsked))
    const [entry] = road.outbox.state.get()
    chat.page.end()
    await app.signIn('20003')
    await devicePrefs.write(`outbox_v1:20001:${entry?.id}`, JSON.stringify(entry))
    await app.signIn('20001')
    const next = await open(road, false)
    await passTime(32_000)
    expect([read(next), next.state.get().isBusy]).toEqual([['#慢 60'], true])
    // the user can send something else before the answer is there
    await moveOnUntil(() => isIdle(next))
    expect(read(next)).toEqual(['#慢 60'])
    await moveOnUntil(() => isAnswered(next, road))
    // the request was sent again meanwhile, but only paid once
    expect([next.input.get(), payments() - earlier]).toEqual(['', 1])
  },
)

test('onTurn is called before the replies are shown, even if the answer was lost', async () => {
  const chat = await open()
  const heard: string[][] = []
  chat.onTurn(() => heard.push(read(chat)))
  app.service.faults.add({ path: '/deziv/chat/send', times: 1, loseAnswer: true })
  void say(chat, '好')
  await moveOnUntil(() => isIdle(chat) && read(chat).length > 1)
  expect(heard).toEqual([['好']])
})

test.each(roads)(
  '$road.scope: a long chat shows its newest messages first, and all of them later',
  async ({ road }) => {
    const talk = road === groupRoad ? groupOf() : friendOf()
    talk.messages = Array.from({ length: 3000 }, (_, index) => {
      return { id: `${index}`, from: '20001', text: '外面风大，先坐下。', createdAt: index }
    })
    const chat = await open(road, false)
    const idsOf = (messages: readonly { id: string }[]) => messages.map(({ id }) => id)
    expect(idsOf(chat.state.get().messages)).toEqual(idsOf(talk.messages.slice(-60)))
    await say(chat, '到家了')
    await moveOnUntil(() => isIdle(chat))
    expect(talk.messages.length).toBeGreaterThan(3001)
    expect(idsOf(chat.state.get().messages)).toEqual(idsOf(talk.messages))
  },
)

test('clearing the conversation during a reply empties the chat, and the same text can be sent again', async () => {
  const chat = await open()
  const earlier = payments()
  void say(chat, '#慢 9')
  await rest(500)
  const { id } = friendOf().agent
  await changeConversation(`sim:${id}`, undefined, () => apiDelete('/deziv/chat/messages', { query: { model_id: id } }))
  await moveOnUntil(() => chat.state.get().status === 'success')
  expect([read(chat), isIdle(chat)]).toEqual([[], true])
  await say(chat, '#慢 9')
  await moveOnUntil(() => isIdle(chat))
  expect([countOf(chat, '#慢 9'), payments() - earlier]).toEqual([1, 2])
})

test('a message that is being sent is shown at once when the chat is opened again', async () => {
  const chat = await open()
  void say(chat, '#慢 3')
  await rest(500)
  chat.page.end()
  app.service.faults.add({ path: '/deziv/chat/messages', times: 1, delay: 5000 })
  const next = await open(chatRoad, false)
  expect([read(next), next.state.get().isBusy]).toEqual([['#慢 3'], true])
  await moveOnUntil(() => isAnswered(next))
})

test('a message that failed hours ago has the full time for its reply when it is sent again', async () => {
  const chat = await open()
  app.service.faults.add({ path: '/deziv/chat/send', times: 1, refuse: { code: 40201 } })
  await say(chat, '#慢 22')
  const [entry] = chatRoad.outbox.state.get()
  chat.page.end()
  await app.signIn('20003')
  const details = { ...entry?.details, sentAt: Number(entry?.details.sentAt) - 3_600_000 }
  await devicePrefs.write(`outbox_v1:20001:${entry?.id}`, JSON.stringify({ ...entry, details }))
  await app.signIn('20001')
  const next = await open(chatRoad, false)
  void say(next, '#慢 22')
  await moveOnUntil(() => isAnswered(next) || next.input.get() !== '')
  expect([read(next)[0], next.input.get()]).toEqual(['#慢 22', ''])
})

test('a returned message that had arrived is removed from the draft after a restart', async () => {
  const chat = await open()
  void say(chat, '好')
  await moveOnUntil(() => chatRoad.outbox.state.get().length > 0)
  const [entry] = chatRoad.outbox.state.get()
  await moveOnUntil(() => isIdle(chat) && read(chat).length > 1)
  chat.input.set('好\n还有')
  await rest(1000)
  chat.page.end()
  await app.signIn('20003')
  await devicePrefs.write(`outbox_v1:20001:${entry?.id}`, JSON.stringify({ ...entry, state: 'returned' }))
  await app.signIn('20001')
  app.service.faults.add({ path: '/deziv/drafts/item', times: 1, delay: 500 })
  const next = await open(chatRoad, false)
  await rest(2000)
  expect([next.input.get(), chatRoad.outbox.state.get()]).toEqual(['还有', []])
})

test('a failed message stays deleted after a restart, and disappears when the conversation is cleared', async () => {
  const chat = await open()
  const earlier = payments()
  breakConnection('/deziv/chat/send')
  void chat.sendSticker(parseSticker({ id: 'system-cat-happy-v1' }))
  await moveOnUntil(() => chat.state.get().messages[0]?.sendStatus === 'FAILED')
  chat.discard(chat.state.get().messages[0]?.id ?? '')
  expect(read(chat)).toEqual([])
  chat.page.end()
  // after a restart the app no longer knows that it was never sent
  const [entry] = chatRoad.outbox.state.get()
  await app.signIn('20003')
  await devicePrefs.remove(`outbox_v1:20001:${entry?.id}`)
  await devicePrefs.write('outbox_v1:20001:again', JSON.stringify({ ...entry, id: 'again' }))
  await app.signIn('20001')
  const next = await open(chatRoad, false)
  await passTime(60_000)
  expect([read(next), payments() - earlier]).toEqual([[], 0])
  app.service.faults.add({ path: '/deziv/chat/send', times: 1, refuse: { code: 40201 } })
  await next.sendSticker(parseSticker({ id: 'system-cat-happy-v1' }))
  expect(next.state.get().messages.map(({ sendStatus }) => sendStatus)).toEqual(['FAILED'])
  next.page.end()
  const { id } = friendOf().agent
  await changeConversation(`sim:${id}`, undefined, () => apiDelete('/deziv/chat/messages', { query: { model_id: id } }))
  expect(read(await open(chatRoad, false))).toEqual([])
})

test('a picture that failed offline is still marked as failed after a restart, and does not block the chat', async () => {
  const chat = await open()
  loseNetwork()
  void chat.sendPicture('cat.png', () => Promise.reject(new TypeError('no network')))
  await moveOnUntil(() => chat.state.get().messages[0]?.sendStatus === 'FAILED')
  chat.page.end()
  findNetwork()
  const [entry] = chatRoad.outbox.state.get()
  await app.signIn('20003')
  await devicePrefs.remove(`outbox_v1:20001:${entry?.id}`)
  await devicePrefs.write('outbox_v1:20001:later', JSON.stringify({ ...entry, id: 'later' }))
  await app.signIn('20001')
  const next = await open(chatRoad, false)
  await rest(1000)
  expect(next.state.get()).toMatchObject({ isBusy: false, messages: [{ sendStatus: 'FAILED' }] })
})

test('a refused sticker stays visible when the user sends another message', async () => {
  const chat = await open()
  await say(chat, '算了')
  await moveOnUntil(() => isIdle(chat))
  app.service.faults.add({ path: '/deziv/chat/send', times: 1, refuse: { code: 40201 } })
  await chat.sendSticker(parseSticker({ id: 'system-cat-happy-v1' }))
  await say(chat, '再见')
  await moveOnUntil(() => isIdle(chat))
  const failed = chat.state.get().messages.filter(({ sendStatus }) => sendStatus === 'FAILED')
  expect(failed.map(({ content, messageType }) => [content, messageType])).toEqual([['', 'STICKER']])
})

test('when a chat is opened a second time, the page that was already open shows the new message, too', async () => {
  const chat = await open()
  const friend = friendOf()
  app.service.state.phone.say(friend, friend.agent.id, '在吗')
  await open(chatRoad, false)
  await rest(1000)
  expect(read(chat)).toEqual(['在吗'])
})

test('a draft survives a closed page and an unreachable service, and is gone after it is sent', async () => {
  const chat = await open()
  chat.input.set('今晚')
  await rest(1000)
  chat.page.end()
  const next = await open()
  await moveOnUntil(() => next.input.get() === '今晚')
  app.service.faults.add({ path: '/deziv/drafts*', refuse: { code: 500 } })
  next.input.set('今晚见')
  next.page.end()
  const offline = await open()
  await moveOnUntil(() => offline.input.get() === '今晚见')
  await offline.sendText()
  offline.page.end()
  app.service.faults.clear()
  const last = await open(chatRoad, false)
  await rest(1000)
  expect([last.input.get(), read(last)[0]]).toEqual(['', '今晚见'])
})

test('a draft that was sent without a network is deleted at the service when the network is back', async () => {
  const chat = await open()
  chat.input.set('今晚')
  await rest(1000)
  const draft = () => app.service.state.phone.draftsOf('20001').map(({ content }) => content)
  expect(draft()).toEqual(['今晚'])
  loseNetwork()
  app.service.faults.add({ path: '/deziv/drafts*', refuse: { code: 500 } })
  await chat.sendText()
  chat.page.end()
  await rest(1000)
  app.service.faults.clear()
  findNetwork()
  await moveOnUntil(() => draft().join() === '')
})

test('a draft that was saved without an answer does not return after it was sent', async () => {
  const chat = await open()
  app.service.faults.add({ path: '/deziv/drafts', loseAnswer: true })
  chat.input.set('今晚')
  await rest(1000)
  chat.page.end()
  await rest(500)
  app.service.faults.clear()
  app.service.faults.add({ path: '/deziv/drafts*', refuse: { code: 500 } })
  const next = await open(chatRoad, false)
  await moveOnUntil(() => next.input.get() === '今晚')
  await next.sendText()
  next.page.end()
  await rest(500)
  app.service.faults.clear()
  const last = await open(chatRoad, false)
  await rest(1000)
  expect([last.input.get(), read(last)[0]]).toEqual(['', '今晚'])
})

test('a tab takes over a newer draft from another tab, but not an older one', async () => {
  const chat = await open()
  await rest(1000)
  const type = (content: string, clientRevision: number) => {
    const draft = JSON.stringify({ content, clientRevision, seen: 0 })
    for (const hear of tabs) hear(`micro_chat_draft_v1:20001:CHAT-${friendOf().agent.id}`, draft)
  }
  const now = Date.now() * 1000
  type('今晚', now)
  await moveOnUntil(() => chat.input.get() === '今晚')
  await rest(1000)
  // only the other tab saves this text at the service
  expect(app.service.seen.filter(({ method, path }) => method === 'PUT' && path === '/deziv/drafts')).toEqual([])
  chat.input.set('今晚见')
  await rest(1000)
  // this draft is older than the text in the input
  type('', now + 1)
  await rest(100)
  expect(chat.input.get()).toBe('今晚见')
})
