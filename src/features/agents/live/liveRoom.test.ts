/*
 * Tests the live room as a whole: its modules run against a test service that keeps real state
 * such as visitors, comments, purses and the pool. Most tests enter the room, act through its
 * holders and then compare what the app shows with what the service has stored. Injected faults
 * refuse, delay or lose single requests, and tell() plays events that the service would announce.
 * The central question is whether anything is paid for or published twice when answers are late or
 * missing.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { liveRoomOf, tellRoom } from '#service/shared/liveRooms'
import { sampleCard } from '#service/world/sampleCards'
import type { Page } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { toastSlot } from '@/ui/feedback/slots'
import { fetchGivers, sendLiveGift } from './api'
import { createBagForm } from './room/bagForm'
import { createChatLog } from './room/chatLog'
import { createGiving } from './room/giving'
import { type IdentityChoice, keepIdentity, loadIdentity } from './room/identity'
import { createLiveRoom } from './room/liveRoom'
import { createLuckyBag } from './room/luckyBag'
import { openRoom as openSharedRoom } from './room/openedRoom'

// Replaces the dialog for modules that import it themselves. The test with openSharedRoom relies
// on its answer "anonymous", while openRoom passes its own question instead.
vi.mock('./sheets/LiveIdentityChooser', () => ({
  askLiveIdentity: async () => ({ identity: 'anonymous', isRemembered: false }),
}))

const kit = runTestService()
/**
 * AUTHOR owns the room. Tests that don't sign in as somebody run as VIEWER.
 */
const [ROOM, AUTHOR, VIEWER] = ['10039', '20003', '20001']

beforeEach(() => vi.stubGlobal('WebSocket', WebSocket))

const person = (id: string) => {
  const found = kit.service.state.people.get(id)
  if (!found) throw new Error(`nobody is ${id}`)
  return found
}
/**
 * The room as the service sees it. Tests read it to check results and also change it directly,
 * which the app isn't told about.
 */
const served = () => {
  const agent = kit.service.state.agents.get(ROOM)
  if (!agent) throw new Error('no such room')
  return liveRoomOf(kit.service.state, agent)
}
/**
 * Announces an event without changing the service's own state, so the app can hear of a bag that
 * the service doesn't know.
 */
const tell = (event: Record<string, unknown>) => tellRoom(served(), () => event)
const requests = (path: string) => kit.service.seen.filter((one) => one.path === `/live-room/${ROOM}/${path}`)

/**
 * Without a choice, the question is answered with undefined, as if the user had closed it. A
 * partial choice is completed to "public" and not remembered.
 */
function openRoom(choice?: Partial<IdentityChoice>) {
  const page = openTestPage()
  const ask = vi.fn(async () => choice && { identity: 'public' as const, isRemembered: false, ...choice })
  return { page, ask, room: createLiveRoom(page, ROOM, ask) }
}
/**
 * Waits for the connection, because an event told earlier wouldn't reach the room.
 */
async function enterRoom(choice: Partial<IdentityChoice> = {}) {
  const opened = openRoom(choice)
  await expect.poll(() => opened.room.line.get()).toBe('connected')
  return opened
}

test('if the user closes the choice of identity, the room closes and nothing is sent', async () => {
  const { page } = openRoom()
  await expect.poll(() => page.alive).toBe(false)
  // There is no request to leave either, because the user never got in.
  expect([requests('enter'), requests('leave')]).toEqual([[], []])
})

test("an anonymous comment is listed once and as the user's own, and text typed meanwhile is kept", async () => {
  const { room } = await enterRoom({ identity: 'anonymous', isRemembered: true })
  expect(room.state.get().isAnonymous).toBe(true)
  expect(await loadIdentity()).toBe('anonymous')
  // The spaces around the text are there to be trimmed: the comment is listed without them below.
  room.commenting.input.set(' 晚上好 ')
  const sending = room.commenting.send()
  // A second call while the first is still running is turned down and sends nothing.
  expect(await room.commenting.send()).toBe(false)
  // text that is typed meanwhile belongs to the next comment
  room.commenting.input.set('听')
  // The result is false although the comment was published, as the log shows. The input holds
  // other words by now and must not be cleared.
  expect([await sending, room.commenting.input.get()]).toEqual([false, '听'])
  room.commenting.input.set('')
  const { messages } = room.log.get()
  expect(messages.map(({ content, sender }) => [content, sender?.name])).toEqual([['晚上好', '匿名观众']])
  // isMine is passed on as a bare function, so it has to work without its object.
  expect(messages.every(room.isMine)).toBe(true)
  expect(room.commenting.input.get()).toBe('')
})

test('a comment counts as sent if only its answer gets lost, and a refused one stays in the input', async () => {
  const { page, room } = await enterRoom()
  const path = `/live-room/${ROOM}/barrage`
  // The service carries out the request, and only its answer is dropped. That's why exactly one
  // comment is stored below.
  kit.service.faults.add({ path, times: 1, loseAnswer: true })
  room.commenting.input.set('听得见吗')
  expect(await room.commenting.send()).toBe(true)
  expect(served().comments).toHaveLength(1)

  kit.service.faults.add({ path, times: 1, refuse: { code: 400, message: '说慢一点' } })
  room.commenting.input.set('再说一句')
  expect(await room.commenting.send()).toBe(false)
  page.close()
  // the text is kept for the next visit
  expect(openRoom({}).room.commenting.input.get()).toBe('再说一句')
})

test('a comment that reaches the service late is not published twice if the user sends it again', async () => {
  const { room } = await enterRoom()
  // The first request arrives only after 1700 ms, when send() has already given up and returned
  // false. The second call succeeds before that.
  kit.service.faults.add({ path: `/live-room/${ROOM}/barrage`, times: 1, arrivesAfter: 1700 })
  room.commenting.input.set('今天唱什么？')
  expect([await room.commenting.send(), await room.commenting.send()]).toEqual([false, true])
  // Gives the late request time to arrive. Without this wait, the count could be checked before a
  // duplicate had a chance to appear.
  await new Promise((done) => setTimeout(done, 500))
  expect(served().comments).toHaveLength(1)
  // the same text is a new comment now
  room.commenting.input.set('今天唱什么？')
  expect([await room.commenting.send(), served().comments.length]).toEqual([true, 2])
})

test('the input is cleared when a comment that seemed to have failed appears in the room', async () => {
  const { room } = await enterRoom()
  kit.service.faults.add({ path: `/live-room/${ROOM}/barrage`, times: 1, refuse: { code: 502, status: 502 } })
  room.commenting.input.set('听得见吗')
  expect(await room.commenting.send()).toBe(false)
  expect(room.commenting.input.get()).toBe('听得见吗')
  // The event has an id that the app hasn't seen, but the words and the sender are those of the
  // failed comment.
  tell({ type: 'live_barrage', barrage: { id: 'late', content: '听得见吗', user_id: VIEWER, sender_name: '我' } })
  await expect.poll(() => room.commenting.input.get()).toBe('')
})

test('authors are never anonymous in their own room, even if they have chosen that for other rooms', async () => {
  await kit.signIn(AUTHOR)
  await keepIdentity({ identity: 'anonymous', isRemembered: true })
  const { room, ask } = await enterRoom()
  expect(room.state.get()).toMatchObject({ isAuthor: true, isAnonymous: false })
  expect(ask).not.toHaveBeenCalled()
  // The balance of the pool is loaded for the author without any further call.
  await expect.poll(() => room.pool.coins.get()).toBe(2000)
})

test('the user leaves the room if the page is closed while they are entering', async () => {
  // The delay keeps the request open long enough to close the page while it is under way.
  kit.service.faults.add({ path: `/live-room/${ROOM}/enter`, times: 1, delay: 200 })
  const { page } = openRoom({})
  // The page may only be closed once the service has seen the request. Otherwise the test wouldn't
  // cover leaving during the entry.
  await expect.poll(() => requests('enter').length).toBe(1)
  page.close()
  await expect.poll(() => requests('leave').length).toBe(1)
  await expect.poll(() => served().visitors.size).toBe(0)
  expect(served().lines.size).toBe(0)
})

test('switching the identity opens no second connection, which would count gifts twice', async () => {
  const { room, ask } = await enterRoom()
  ask.mockResolvedValueOnce({ identity: 'anonymous' as never, isRemembered: false })
  await room.switchIdentity()
  expect(room.state.get().isAnonymous).toBe(true)
  expect(served().lines.size).toBe(1)
})

test('likes are sent in batches, one request at a time', async () => {
  const { room } = await enterRoom()
  const before = room.likes.get().total
  // Holds back the first answer, so that the sixth tap falls into the time when a request is open.
  kit.service.faults.add({ path: `/live-room/${ROOM}/like`, times: 1, delay: 1200 })
  for (let tap = 0; tap < 5; tap++) room.like()
  await expect.poll(() => requests('like').length, { timeout: 2000 }).toBe(1)
  room.like()
  // Likes stay pending until the service has confirmed them, so the five that were sent count here
  // as well as the new one.
  expect(room.likes.get()).toEqual({ total: before, pending: 6 })
  await expect.poll(() => room.likes.get(), { timeout: 4000 }).toEqual({ total: before + 6, pending: 0 })
  expect(requests('like').map(({ body }) => body)).toEqual([{ count: 5 }, { count: 1 }])
})

test('a gift is paid for once if its answers get lost, and the next gift is paid for again', async () => {
  const { room } = await enterRoom()
  const path = `/live-room/${ROOM}/gift`
  const paid = () => person(VIEWER).purse.ledger('copper').length
  const candy = { giftCode: 'heart-candy' }
  kit.service.faults.add({ path, times: 1, loseAnswer: true })
  expect(await room.giving.give(candy, 1)).toBe(true)
  // One entry in the ledger means that the gift was charged once, even though its answer was lost.
  expect(paid()).toBe(1)
  // the answers get lost, but the gift appears in the room
  kit.service.faults.add({ path, times: 2, loseAnswer: true })
  expect(await room.giving.give(candy, 1)).toBe(true)
  expect(await room.giving.give(candy, 1)).toBe(true)
  expect(paid()).toBe(3)
  // All three gifts share one row: the first opens it and the other two bump it.
  expect(room.giftShow.rows.get()).toMatchObject([{ count: 3, bumps: 2 }])
})

test('the room stops offering gifts as soon as the service refuses one because the author has turned them off', async () => {
  const { room } = await enterRoom()
  const { agent } = served()
  // Gifts are turned off at the service only, so the app still offers them until its next request
  // is refused.
  agent.form = { ...sampleCard(agent), accept_gifts: false }
  // The result is true for this refusal too, so true alone doesn't prove that a gift was paid for.
  expect(await room.giving.give({ giftCode: 'heart-candy' }, 1)).toBe(true)
  expect(room.state.get().room.acceptGifts).toBe(false)
})

test('a viewer joins a lucky bag with its password, stays joined when it is announced again, and wins coins', async () => {
  await kit.signIn(AUTHOR)
  const { room: own, page } = await enterRoom()
  // The coins leave the pool when the bag is sent: 2000 - 100 = 1900.
  const sent = await own.pool.send({ coins: 100, places: 3, condition: 'COMMAND', command: '开饭', seconds: 2 })
  expect(own.pool.coins.get()).toBe(1900)
  page.close()

  await kit.signIn(VIEWER)
  const { room } = await enterRoom()
  const bag = room.bag.shown.get()
  expect(bag).toMatchObject({ id: sent?.id, needsCommand: true, isFromStreamer: false })
  await expect(room.bag.join(bag?.id ?? '', '吃饭')).rejects.toThrow('口令不对')
  await room.bag.join(bag?.id ?? '', '开饭')
  // This announcement doesn't say whether the viewer has joined, so the app has to keep what it
  // knew.
  tell({ type: 'live_lucky_bag_open', bag: { id: sent?.id, total_coins: 100, seconds_left: 1 } })
  // The message in the log shows that the event has been handled. Only then does the check of
  // isJoined mean anything.
  await expect.poll(() => room.log.get().messages).toHaveLength(1)
  expect(room.bag.shown.get()?.isJoined).toBe(true)

  // A share is 100 coins divided by 3 places and rounded down, which is 33, even though only one
  // viewer joined.
  await expect.poll(() => room.bag.result.get(), { timeout: 4000 }).toMatchObject({ won: 33, winnerCount: 1 })
  expect(room.bag.shown.get()).toBeUndefined()
  expect(room.log.get().messages.at(-1)?.content).toBe('🧧 福袋开奖：晚风有信 得到 33 铜币')
  // The viewer had 260 coins and gets 33. The 67 coins that nobody won go back to the pool: 1900 +
  // 67 = 1967.
  expect([person(VIEWER).purse.copper, served().pool]).toEqual([293, 1967])
  // a tap closes the result at any time
  room.bag.hideResult()
  await expect.poll(() => room.bag.result.get()).toBeUndefined()
})

test('the draw of another lucky bag leaves the current one open, and a missed draw is noticed later', async () => {
  const { room } = await enterRoom()
  const open = (id: string, seconds_left: number) =>
    tell({ type: 'live_lucky_bag_open', bag: { id, total_coins: 10, seconds_left } })
  open('b2', 60)
  await expect.poll(() => room.bag.shown.get()?.id).toBe('b2')
  // b1 is not the bag on display, so its result is shown while b2 stays open.
  tell({ type: 'live_lucky_bag_drawn', bag: { bag_id: 'b1', refunded: true, total_coins: 20 } })
  await expect.poll(() => room.bag.result.get()?.isRefunded).toBe(true)
  expect(room.bag.shown.get()?.id).toBe('b2')

  // This bag is already overdue when it is announced, and no event about its draw will follow.
  open('b3', -9)
  await expect.poll(() => room.bag.shown.get()?.id).toBe('b3')
  // A failed check says nothing about the bag, so it must stay on display.
  kit.service.faults.add({ path: `/live-room/${ROOM}/lucky-bag/active`, times: 1, refuse: { code: 500 } })
  await expect(room.bag.checkMissedDraw()).rejects.toThrow()
  expect(room.bag.shown.get()?.id).toBe('b3')
  // Sets the clock 7 seconds ahead for the next check. The service has no active bag, because b3
  // was only announced, so the check closes it.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 7000)
  await room.bag.checkMissedDraw()
  vi.restoreAllMocks()
  expect(room.bag.shown.get()).toBeUndefined()
})

test('the author is told once that no lucky bag comes because the pool is empty', async () => {
  await kit.signIn(AUTHOR)
  served().pool = 0
  const { room } = await enterRoom()
  // The streamer's reply promises a lucky bag, which the empty pool can't pay for.
  const mention = (id: string) => tell({ type: 'live_ai_reply', reply: { id, content: '等等有福袋' } })
  mention('r1')
  const hints = () => room.log.get().messages.filter(({ id }) => id === 'bag-miss-hint')
  await expect.poll(hints, { timeout: 5000 }).toHaveLength(1)
  expect(hints()[0]?.content).toContain('福袋池是空的')
  // Asking again directly must not add a second hint.
  await room.pool.explainMissing()
  expect(hints()).toHaveLength(1)
})

/**
 * The text for a payment whose outcome is unknown. The tests below hold the app to its promise
 * about the same amount.
 */
const UNHEARD = '没有收到结果，再充一次同样的金额不会重复扣费'

test('a lucky bag needs enough coins in the pool, and lost answers cause no double payment', async () => {
  await kit.signIn(AUTHOR)
  served().pool = 80
  const { page, room } = await enterRoom()
  const form = createBagForm(page, room.pool, room.bag)
  // The form starts with a bag of 100 coins, more than the 80 in the pool.
  expect(await form.send()).toBe(false)
  expect(form.state.get().error).toBe('福袋池只剩 80 铜币，先充值')

  kit.service.faults.add({ path: `/live-card/${ROOM}/lucky-bag-pool/recharge`, times: 1, loseAnswer: true })
  form.change({ refill: '200' })
  expect(await form.fill()).toBe(true)
  // 200 coins have moved once: the pool goes from 80 to 280 and the purse from 260 to 60.
  expect([room.pool.coins.get(), person(AUTHOR).purse.copper]).toEqual([280, 60])

  kit.service.faults.add({ path: `/live-room/${ROOM}/lucky-bag/send`, times: 1, loseAnswer: true })
  expect(await form.send()).toBe(true)
  // The bag is found despite the lost answer, and the pool has paid for it once: 280 - 100 = 180.
  expect([room.bag.shown.get()?.coins, served().pool]).toEqual([100, 180])
})

test('after a payment into the pool without an answer, the user sees its balance before paying another amount', async () => {
  await kit.signIn(AUTHOR)
  const { page, room } = await enterRoom()
  await expect.poll(() => room.pool.coins.get()).toBe(2000)
  // a bag of the streamer took as many coins as the user is about to add, but the app wasn't told of it
  served().pool = 1950
  const form = createBagForm(page, room.pool, room.bag)
  form.change({ refill: '50' })
  kit.service.faults.add({ path: `/live-card/${ROOM}/lucky-bag-pool/recharge`, times: 1, delay: 100, loseAnswer: true })
  const filling = form.fill()
  // The form reads the balance again before it pays. Without the 1950 as a starting point, 2000
  // after the payment would look as if nothing had arrived.
  await expect.poll(() => room.pool.coins.get()).toBe(1950)
  // With this request refused as well, the form can't find out whether the 50 coins have arrived.
  kit.service.faults.add({ path: `/live-card/${ROOM}/edit`, times: 1, refuse: { code: 500 } })
  expect([await filling, form.state.get().error]).toEqual([false, UNHEARD])
  form.change({ refill: '60' })
  // Another amount would be a new payment, so the first tap only shows the balance, 1950 + 50 =
  // 2000. Nothing is charged until the second tap.
  expect([await form.fill(), form.state.get().error]).toEqual([
    false,
    expect.stringContaining('福袋池现在有 2000 铜币'),
  ])
  expect([served().pool, person(AUTHOR).purse.copper]).toEqual([2000, 210])
  expect(await form.fill()).toBe(true)
  expect([room.pool.coins.get(), person(AUTHOR).purse.copper]).toEqual([2060, 150])
})

test('a payment into the pool that the service completes after a timeout is not charged again', async () => {
  await kit.signIn(AUTHOR)
  const { page, room } = await enterRoom()
  // Does by hand what the service would do when it completes the payment after its answer has
  // timed out.
  const payLate = () => {
    person(AUTHOR).purse.pay('copper', 50, '充值福袋池')
    served().pool += 50
  }
  const fault = { path: `/live-card/${ROOM}/lucky-bag-pool/recharge`, refuse: { code: 504, status: 504 } }
  const form = createBagForm(page, room.pool, room.bag)
  form.change({ refill: '50' })
  kit.service.faults.add({ ...fault, times: 1 })
  const filling = form.fill()
  // The payment completes while fill() is still waiting, so that it can notice the coins and
  // return true.
  setTimeout(payLate, 1000)
  expect([await filling, served().pool]).toEqual([true, 2050])

  kit.service.faults.add({ ...fault, times: 1 })
  expect(await form.fill()).toBe(false)
  page.close()
  // This time the payment completes after the page is closed. What is known about it must outlast
  // the page, so that the next form recognises it.
  payLate()
  const back = await enterRoom()
  const next = createBagForm(back.page, back.room.pool, back.room.bag)
  next.change({ refill: '50' })
  // Two payments of 50 have been charged in total, 260 - 100 = 160. The third call to fill() costs
  // nothing.
  expect([await next.fill(), served().pool, person(AUTHOR).purse.copper]).toEqual([true, 2100, 160])
  expect(toastSlot.get()?.text).toBe('上次充值的 50 铜币已经到账，这次没有再付款')
}, 10_000)

test('a payment into the pool that reaches the service late is charged once if the user taps again', async () => {
  await kit.signIn(AUTHOR)
  const { page, room } = await enterRoom()
  const path = `/live-card/${ROOM}/lucky-bag-pool/recharge`
  const form = createBagForm(page, room.pool, room.bag)
  form.change({ refill: '50' })
  // The request arrives only after fill() has given up, so the pool is still unchanged at that
  // moment.
  kit.service.faults.add({ path, times: 1, arrivesAfter: 3500 })
  expect([await form.fill(), served().pool]).toEqual([false, 2000])
  expect(form.state.get().error).toBe(UNHEARD)
  page.close()

  const back = await enterRoom()
  const again = createBagForm(back.page, back.room.pool, back.room.bag)
  again.change({ refill: '50' })
  expect([await again.fill(), served().pool]).toEqual([true, 2050])
  // Waits until the delayed request has arrived too, which must not move any more coins.
  await new Promise((done) => setTimeout(done, 1500))
  expect([served().pool, person(AUTHOR).purse.copper]).toEqual([2050, 210])
  // the same amount is a new payment now
  expect([await again.fill(), served().pool]).toEqual([true, 2100])
}, 10_000)

test('a returning viewer is still anonymous, still takes part in the lucky bag, and sends no comment twice', async () => {
  const anonymous = { identity: 'anonymous' } as const
  const { page, room } = await enterRoom(anonymous)
  const bag = { id: '7', coins: 60, places: 3, condition: 'ANY', conditionText: '' }
  // The bag is put into the service without an announcement, so the room has to ask for it with
  // checkIfNone().
  served().bag = { ...bag, source: 'AI', drawAt: Date.now() + 60_000, joined: new Set() }
  await room.bag.checkIfNone()
  await room.bag.join('7', undefined)
  // Both the comment and the request to leave are still under way when the viewer comes back. The
  // new visit has to cope with the old one's loose ends.
  kit.service.faults.add({ path: `/live-room/${ROOM}/barrage`, times: 1, delay: 500 })
  kit.service.faults.add({ path: `/live-room/${ROOM}/leave`, times: 1, delay: 300 })
  room.commenting.input.set('你好吗')
  const sending = room.commenting.send()
  page.close()

  const { room: again } = await enterRoom(anonymous)
  expect([served().visitors.size, served().anonymous.size]).toEqual([1, 1])
  expect(again.bag.shown.get()?.isJoined).toBe(true)
  // The first send is still running, although its page is closed, so the new page may not send the
  // same text.
  expect(await again.commenting.send()).toBe(false)
  await sending
  expect([again.commenting.input.get(), served().comments.length]).toEqual(['', 1])
})

test('a gift that was given anonymously stays anonymous after the giver has come back publicly', async () => {
  const { room, ask } = await enterRoom({ identity: 'anonymous' })
  const order = { roomId: ROOM, giftCode: 'heart-candy', count: 2 }
  // The two gifts have different request ids, so that the service treats them as separate
  // payments.
  await sendLiveGift(order, 'secret')
  ask.mockResolvedValue({ identity: 'public', isRemembered: false })
  await room.switchIdentity()
  await sendLiveGift({ ...order, count: 1 }, 'open')
  const givers = await fetchGivers(ROOM, 10)
  // Both rows belong to the same viewer. One candy costs 10 coins, and the two given anonymously
  // aren't added to the public name.
  expect(givers.map(({ name, coins }) => [name, coins])).toEqual([
    ['匿名观众', 20],
    ['晚风有信', 10],
  ])
})

test('the user no longer counts as anonymous if the answer to switching to the public identity gets lost', async () => {
  const { room, ask } = await enterRoom({ identity: 'anonymous' })
  ask.mockResolvedValue({ identity: 'public', isRemembered: false })
  // The service has already made the user public, but the app gets no answer to either of two
  // requests and must still end up with the same state.
  kit.service.faults.add({ path: `/live-room/${ROOM}/enter`, times: 2, loseAnswer: true })
  await room.switchIdentity()
  expect(room.state.get()).toMatchObject({ isAnonymous: false, hasFailed: false })
})

test('the user is no longer anonymous here after entering the room publicly on another device', async () => {
  const { room } = await enterRoom({ identity: 'anonymous' })
  // An event about the user that is still marked as anonymous changes nothing.
  tell({ type: 'live_join', user_id: VIEWER, name: '匿名观众', anonymous: true })
  // Somebody else's arrival serves as a marker: once it shows, the event before it has been
  // handled as well.
  tell({ type: 'live_join', user_id: '20002', name: '青梧' })
  await expect.poll(() => room.joining.get()?.name).toBe('青梧')
  expect(room.state.get().isAnonymous).toBe(true)
  // The missing mark is what tells the app that the user is now public.
  tell({ type: 'live_join', user_id: VIEWER, name: '晚风有信' })
  await expect.poll(() => room.state.get().isAnonymous).toBe(false)
})

test('the message about a win stays until the user has had time to see it', () => {
  vi.useFakeTimers()
  let isCurrent = false
  const page = Object.assign(openTestPage(), { isCurrent: () => isCurrent })
  const isMe = (id: string) => id === VIEWER
  // The lucky bag runs alone here, with callbacks that do nothing, so that time can be moved
  // without a service.
  const bag = createLuckyBag(page, ROOM, { log: createChatLog(), isMe, onChange() {}, onMissing() {} })
  const winner = { userId: VIEWER, name: '', avatarUrl: '', isAnonymous: false, coins: 20 }
  bag.applyDraw({ bagId: '7', winners: [winner], isRefunded: false, coins: 20, share: 20 })
  // A whole minute passes while the page is covered, and the message doesn't even start to leave.
  vi.advanceTimersByTime(60_000)
  expect(bag.result.get()).toMatchObject({ won: 20, isLeaving: false })
  isCurrent = true
  // Only time on the visible page counts: after 5 seconds the message is still there, and after
  // 6.1 it is gone.
  vi.advanceTimersByTime(5000)
  expect(bag.result.get()?.isLeaving).toBe(false)
  vi.advanceTimersByTime(1100)
  expect(bag.result.get()).toBeUndefined()
  // The other tests wait for real requests and need the real clock back.
  vi.useRealTimers()
})

test('sending a gift again after lost answers costs nothing if the first one has arrived', async () => {
  // Without a room around it, no event reports the gift, so noteArrival() has to be called by
  // hand.
  const giving = createGiving(openTestPage(), ROOM, () => {})
  const candy = { giftCode: 'heart-candy' }
  const give = () => giving.give(candy, 1)
  const paid = () => person(VIEWER).purse.ledger('copper').length
  kit.service.faults.add({ path: `/live-room/${ROOM}/gift`, times: 2, loseAnswer: true })
  await giving.choose(async () => {
    // The result is false because both answers were lost, but the service has already charged for
    // the gift.
    expect(await give()).toBe(false)
    await giving.noteArrival({ ...candy, count: 1 })
    // The arrival settles the open gift, so this call succeeds without a payment. The next one is
    // a new gift and makes a second entry.
    expect([await give(), paid()]).toEqual([true, 1])
  })
  expect([await give(), paid()]).toEqual([true, 2])
})

test('a lucky bag can be sent if the pool was filled on another device', async () => {
  await kit.signIn(AUTHOR)
  served().pool = 80
  const { page, room } = await enterRoom()
  await expect.poll(() => room.pool.coins.get()).toBe(80)
  served().pool = 500
  const form = createBagForm(page, room.pool, room.bag)
  // The form must not refuse because of the 80 coins it last saw. The bag costs 100 of the 500
  // that are really there.
  expect([await form.send(), served().pool]).toEqual([true, 400])
})

test('after a lost answer, sending a lucky bag again costs nothing if the first one was already drawn', async () => {
  await kit.signIn(AUTHOR)
  const { page, room } = await enterRoom()
  const form = createBagForm(page, room.pool, room.bag)
  form.change({ seconds: 1 })
  kit.service.faults.add({ path: `/live-room/${ROOM}/lucky-bag/send`, times: 1, loseAnswer: true })
  // Looking for the active bag fails as well, so the form can't tell that its bag was sent and
  // returns false.
  kit.service.faults.add({ path: `/live-room/${ROOM}/lucky-bag/active`, times: 1, refuse: { code: 500 } })
  expect(await form.send()).toBe(false)
  await expect.poll(() => room.bag.result.get(), { timeout: 4000 }).toBeDefined()
  // The draw has shown that the bag existed, so the second call returns true without another
  // request.
  expect([await form.send(), requests('lucky-bag/send').length, room.bag.shown.get()]).toEqual([true, 1, undefined])
  expect(toastSlot.get()?.text).toBe('上次的福袋已经发出并开奖，这次没有再扣铜币')
  // With the earlier bag settled, the next call sends a new one.
  expect([await form.send(), requests('lucky-bag/send').length]).toEqual([true, 2])
})

test("the current balance of the pool is shown if it can't pay for a lucky bag", async () => {
  await kit.signIn(AUTHOR)
  const { page, room } = await enterRoom()
  await expect.poll(() => room.pool.coins.get()).toBe(2000)
  // The app still believes in 2000 coins, so the form learns of the shortage only while sending.
  served().pool = 50
  const form = createBagForm(page, room.pool, room.bag)
  expect([await form.send(), form.state.get().error]).toEqual([false, '福袋池余额不足'])
  await expect.poll(() => room.pool.coins.get()).toBe(50)
})

test('a user who opens the same room twice and closes one page is still anonymous in the other', async () => {
  const [below, above] = [openTestPage(), openTestPage()] as unknown as [Page, Page]
  const room = openSharedRoom(below, ROOM)
  await expect.poll(() => room.line.get()).toBe('connected')
  const again = openSharedRoom(above, ROOM)
  await expect.poll(() => again.line.get()).toBe('connected')
  // Closing the upper page must not make the user leave, because the lower one still uses the
  // room.
  above.close()
  room.commenting.input.set('我是谁')
  await room.commenting.send()
  expect(served().comments).toMatchObject([{ sender_name: '匿名观众' }])
  below.close()
  // The user leaves only when the last page with this room is closed.
  await expect.poll(() => served().visitors.size).toBe(0)
})
