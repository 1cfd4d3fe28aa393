/*
 * Runs the dates' pages against a test service on a fast clock, from the map and its invitations
 * to messages, purchases and the end of a date. The tests add faults that refuse a request, lose
 * its answer or let it arrive late, and then check what the user sees and what the service has
 * booked. Most of them open a date through openDate and wait for a status before the next step,
 * because the agent's side moves on with the clock. Dialogs are replaced by functions that answer
 * at once, unless a test brings its own.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { moveOnUntil, runFastClock, waitForAnswers, waitUntil } from '@/core/fastClock'
import { router } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { declineDateOffer, inviteOnDate, loadDateHome } from './api'
import { dayAhead, firstBooking, isSlotGone, momentOf } from './invite/invitation'
import { createDatesHome, type InvitationInputs } from './map/datesHome'
import { readDateHome, readDateLobby } from './records/home'
import { readDateSession } from './records/session'
import { createDateSession, type DateDialogs } from './session/dateSession'

/**
 * The arrow function looks up Date.now at each call, so the service also follows a clock that is
 * installed after this line. Passing Date.now itself would keep the function of this moment.
 */
const kit = runTestService({ now: () => Date.now() })
runFastClock()

/**
 * Plays the router's page. It is always the current one, and its close is a mock that only records
 * calls.
 */
const openPage = () => {
  const closers: (() => void)[] = []
  const page = {
    alive: true,
    isCurrent: () => true,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
    close: vi.fn(),
    // The page is marked as gone before the listeners run, so they already see it that way.
    // Nothing prevents a second round: a test that leaves by itself runs the listeners again when
    // it finishes.
    leave() {
      page.alive = false
      for (const close of closers) close()
    },
  }
  onTestFinished(page.leave)
  return page
}
/**
 * Looks the purse up at each call, so that balances before and after a step can be compared.
 */
const purse = () => kit.service.state.people.get('20001')?.purse
/**
 * Finds the posted requests by the end of their path, whichever date they belong to. Repeats are
 * included.
 */
const sent = (end: string) => kit.service.seen.filter(({ method, path }) => method === 'POST' && path.endsWith(end))

/**
 * By default the user agrees to everything and buys the first item, but chooses no action. A
 * test's own answers come last and replace these.
 */
const dialogs = (own: Partial<DateDialogs> = {}): DateDialogs => ({
  confirmStart: async () => true,
  confirmFinish: async () => true,
  askAction: async () => undefined,
  openShop: async (_date, scene) => scene.shopItems[0],
  confirmPurchase: async () => true,
  confirmVoice: async () => true,
  ...own,
})

/**
 * Invites the first friend to the café and opens the date. It returns before the agent has
 * accepted, so tests wait for ACCEPTED before they start the date. The request id is made from the
 * note: a second date within a test would need another note.
 */
async function openDate(note = '', own: Partial<DateDialogs> = {}) {
  const { friends } = await loadDateHome()
  const invitation = { agentId: friends[0]?.id ?? '', locationCode: 'CAFE', note, scheduledFor: undefined }
  const { id } = await inviteOnDate(invitation, `invite ${note}`)
  const page = openPage()
  const date = createDateSession(page, id, dialogs(own))
  return { id, page, date, reaches: (status: string) => waitUntil(date.state, ({ value }) => value?.status === status) }
}

test("starting a date, a message and a purchase each count once, even if the service's answers are lost", async () => {
  const { date, reaches, id } = await openDate()
  await reaches('ACCEPTED')
  const before = purse()?.energy ?? 0
  // Two lost answers in a row: the service carries out the start, but the app doesn't hear of it.
  kit.service.faults.add({ path: `/deziv/dates/sessions/${id}/start`, times: 2, loseAnswer: true })
  await date.start()
  expect(date.state.get().value?.status).not.toBe('ACCEPTED')
  await reaches('ACTIVE')
  // However often the start was sent, there is just one distinct body, so each repeat had the same
  // request id. The 60 energy were taken once.
  expect([
    before - (purse()?.energy ?? 0),
    new Set(sent('/start').map(({ body }) => JSON.stringify(body))).size,
  ]).toEqual([60, 1])

  date.input.set(' 等很久了吗？ ')
  kit.service.faults.add({ path: `/deziv/dates/sessions/${id}/messages`, times: 2, loseAnswer: true })
  await date.say()
  // The message has left the input and counts as one turn, although its answers were lost.
  expect([date.input.get(), date.state.get().value?.turnCount]).toEqual(['', 1])
  await waitUntil(date.state, ({ value }) => value?.events.at(-1)?.status === 'READY')

  // a suggested answer doesn't change the input
  date.input.set('写到一半')
  await date.say('给我讲件小事。')
  await waitUntil(date.state, ({ value }) => value?.events.at(-1)?.status === 'READY')
  // Kept for the last check, where the highlight must be a part of this dialogue. An empty
  // highlight is replaced by 'nothing' there, since any text contains the empty one.
  const told = date.state.get().value?.events.at(-1)?.dialogue
  const coins = purse()?.virtual ?? 0
  kit.service.faults.add({ path: `/deziv/dates/sessions/${id}/purchases`, times: 2, loseAnswer: true })
  await date.shop()
  // The purchase went through, so the lost answers must not be reported as a failure.
  expect(toastSlot.get()?.text).toBeUndefined()
  expect([date.input.get(), coins - (purse()?.virtual ?? 0), date.scene.get().value?.purchases.length]).toEqual([
    '写到一半',
    12,
    1,
  ])
  await waitUntil(date.state, ({ value }) => value?.events.at(-1)?.status === 'READY')
  await date.finish()
  await reaches('FINISHED')
  // the highlight comes from the story, not from the last message
  expect(told).toContain(date.state.get().value?.highlight || 'nothing')
})

test('a refused message returns to the input, and the user can abandon a date', async () => {
  const { date, reaches, id, page } = await openDate('', { askAction: async () => 'abandon' })
  await reaches('ACCEPTED')
  await date.start()
  await reaches('ACTIVE')
  date.input.set('再见')
  kit.service.faults.add({
    path: `/deziv/dates/sessions/${id}/messages`,
    times: 1,
    refuse: { code: 400, message: '稍等' },
  })
  // Counts how often the date itself was loaded. The scene's path ends with /experience and isn't
  // included.
  const looks = () => kit.service.seen.filter(({ method, path }) => method === 'GET' && path.endsWith(id)).length
  const before = looks()
  await date.say()
  expect([date.input.get(), toastSlot.get()?.text]).toEqual(['再见', '稍等'])
  // the date is loaded again, because it may have changed
  await waitUntil(date.state, ({ loading }) => !loading)
  expect(looks()).toBe(before + 1)
  await date.openActions()
  // Abandoning also closes the page, once.
  expect([date.state.get().value?.status, page.close.mock.calls.length]).toEqual(['ABANDONED', 1])
})

test('users who cancel a date while it is being paid for are asked again', async () => {
  // Without an implementation the mock returns undefined, which means that the user chooses
  // nothing.
  const askAction = vi.fn<DateDialogs['askAction']>()
  const { date, reaches } = await openDate('', { askAction })
  await reaches('ACCEPTED')
  await date.start()
  // The first time, the choice is only made once the date has become active, so it answers a
  // question about an earlier state. The second call falls back to undefined, and the date goes
  // on: two calls, still ACTIVE.
  askAction.mockImplementationOnce(async () => {
    await reaches('ACTIVE')
    return 'abandon'
  })
  await date.openActions()
  expect([askAction.mock.calls.length, date.state.get().value?.status]).toEqual([2, 'ACTIVE'])
})

test('a scene that failed to load is loaded again at the next step of the date', async () => {
  const { id, date } = await openDate()
  // The first visit must have its scene before the fault is added, or its own request could use
  // the fault up.
  await waitUntil(date.scene, ({ loaded }) => loaded)
  const path = `/deziv/dates/sessions/${id}/experience`
  kit.service.faults.add({ path, times: 1, refuse: { code: 500, message: '' } })
  const { scene } = createDateSession(openPage(), id, dialogs())
  await waitUntil(scene, ({ error }) => error !== undefined)
  // The test doesn't ask for a reload. The scene has to come from the date's own progress.
  await waitUntil(scene, ({ value }) => (value?.shopItems.length ?? 0) > 0)
})

test('a booked date cannot be started more than ten minutes before its time', async () => {
  const { date, reaches } = await openDate()
  await reaches('ACCEPTED')
  const { value } = date.scene.get()
  if (!value) throw new Error('no scene')
  // Five seconds beyond the limit, so that the date is still too early if the clock moves a little
  // before start looks at it.
  const booked = new Date(Date.now() + 10 * 60_000 + 5000)
  // Only the time of the scene is replaced. The date is accepted, so nothing but the time can hold
  // the start back.
  vi.spyOn(date.scene, 'get').mockReturnValue({
    loading: false,
    loaded: true,
    error: undefined,
    value: { ...value, scheduledTime: booked },
  })
  await date.start()
  // The empty list shows that the start wasn't even sent.
  expect([toastSlot.get()?.text, sent('/start')]).toEqual(['还没到约定时间，提前10分钟可以出发', []])
})

test('an invitation opens as filled in until it is sent, and settings are saved even if the answer is lost', async () => {
  const chosen: unknown[] = []
  const home = createDatesHome(openPage(), {
    showSending: () => () => {},
    askSettings: async () => ({ isProactive: false }),
    // Notes which friend is already chosen each time the sheet opens, then chooses the first one.
    // Only the first sheet is sent; the later ones are closed.
    async askInvitation({ friends: [friend], plan }) {
      chosen.push(plan.get().friend?.id)
      plan.patch({ friend })
      // after the failure, the user closes the sheet
      if (chosen.length > 1 || !friend) return undefined
      return { friend, note: '河边走走', scheduledFor: undefined }
    },
  })
  await waitUntil(home.home.state, ({ loaded }) => loaded)
  await waitUntil(home.lobby.state, ({ loaded }) => loaded)
  kit.service.faults.add({ path: '/deziv/dates/sessions', times: 1, refuse: { code: 400, message: '对方忙' } })
  const [place] = home.home.state.get().value?.locations ?? []
  if (place) await home.invite(place)
  expect(toastSlot.get()?.text).toBe('对方忙')
  // The refusal has opened the sheet a second time, within the first call. This call opens it a
  // third time, and the friend is still filled in because nothing was sent successfully:
  // undefined, friend, friend.
  if (place) await home.invite(place)
  const friend = home.home.state.get().value?.friends[0]?.id
  expect(chosen).toEqual([undefined, friend, friend])

  // One answer is lost, yet the user gets the confirmation and the lobby shows the new setting.
  kit.service.faults.add({ path: '/deziv/dates/settings', times: 1, loseAnswer: true })
  await home.editSettings()
  expect([toastSlot.get()?.text, home.lobby.state.get().value?.settings.isProactive]).toEqual([
    '已关闭智能体主动邀约',
    false,
  ])
})

test('when the lobby fails to load, a tap on a place loads it again, so that a time can be booked', async () => {
  kit.service.faults.add({ path: '/deziv/dates/phase2/home', times: 1, refuse: { code: 500, message: '' } })
  // Records what the sheet is given, and closes it without an invitation.
  const askInvitation = vi.fn(async (_: InvitationInputs) => undefined)
  const home = createDatesHome(openPage(), {
    showSending: () => () => {},
    askSettings: async () => undefined,
    askInvitation,
  })
  await waitUntil(home.home.state, ({ loaded }) => loaded)
  await waitUntil(home.lobby.state, ({ error }) => error !== undefined)
  await waitForAnswers()
  const [place] = home.home.state.get().value?.locations ?? []
  if (place) await home.invite(place)
  await waitUntil(home.lobby.state, ({ loaded }) => loaded)
  // canBook is a holder, read here after the lobby has loaded. A sheet that opened earlier can
  // thus still offer the booking.
  expect(askInvitation.mock.calls[0]?.[0].canBook.get()).toBe(true)
})

test("an agent's invitation disappears if it was already answered on another device", async () => {
  const home = createDatesHome(openPage(), {
    showSending: () => () => {},
    askSettings: async () => undefined,
    askInvitation: async () => undefined,
  })
  await waitUntil(home.lobby.state, ({ loaded }) => loaded)
  const offer = home.lobby.state.get().value?.pendingOffer
  // A minute passes and the lobby is loaded again. The offer must still be the same, so that its
  // end below comes from the answer and not from the time.
  vi.advanceTimersByTime(60_000)
  await home.reload()
  expect(home.lobby.state.get().value?.pendingOffer).toEqual(offer)
  // Calls the service directly, so the map knows nothing of the answer and still shows the offer.
  await declineDateOffer(offer?.id ?? '', 'elsewhere')
  await home.answerOffer(true)
  expect(toastSlot.get()?.text).toBe('这份邀约已经过期')
  // Accepting it fails with a message, and the lobby is loaded again without the offer.
  await waitUntil(home.lobby.state, ({ loading, value }) => !loading && !value?.pendingOffer)
})

test('the map shows when the agent has answered an invitation', async () => {
  const { friends } = await loadDateHome()
  const invitation = { agentId: friends[0]?.id ?? '', locationCode: 'CAFE', note: '', scheduledFor: undefined }
  // The invitation is sent before the map opens, so the map finds it waiting for an answer.
  await inviteOnDate(invitation, 'waits on the map')
  const { home } = createDatesHome(openPage(), {
    showSending: () => () => {},
    askSettings: async () => undefined,
    askInvitation: async () => undefined,
  })
  // Nothing here reloads the map: it has to notice the change from INVITING to ACCEPTED by itself.
  const shows = (status: string) => waitUntil(home.state, ({ value }) => value?.activeSession?.status === status)
  await shows('INVITING')
  await shows('ACCEPTED')
})

test('reads dates with missing fields, and finds the next time that can be booked', () => {
  // The last six digits of a longer colour count, so ff12ab34cd becomes #ab34cd, and an unreadable
  // one gets the default. An active date that isn't an object is dropped, and the missing number
  // of turns becomes 20.
  const home = readDateHome({
    locations: [
      { code: 'CAFE', accentHex: 'ff12ab34cd' },
      { code: 'PARK', accentHex: '?' },
    ],
    active_session: 'x',
  })
  expect([home.locations.map(({ accent }) => accent), home.activeSession, home.maxTurns]).toEqual([
    ['#ab34cd', '#ff806f'],
    undefined,
    20,
  ])
  expect(readDateLobby({ weather: 5 }).weather.name).toBe('天气')
  // records without an id are left out
  expect(readDateHome({ active_session: {}, recentSessions: [{}] })).toMatchObject({ recentSessions: [] })
  // The settings are also found under another key, in snake case, and the text '1' counts as true.
  expect(readDateLobby({ pendingOffer: {}, setting: { proactive_enabled: '1' } }).settings.isProactive).toBe(true)
  // A date this malformed is an error, and isn't filled up with defaults.
  expect(() => readDateSession({ id: 1, events: {} })).toThrow()
  const at = (hour: number, minute: number) => momentOf(firstBooking(new Date(2026, 0, 31, hour, minute)))
  // At 19:20 the 19:30 slot, ten minutes ahead, can still be booked, but at 19:26 it is too near
  // and 21:00 follows. At 20:54 even 21:00 is too near, so the next day's first slot is taken,
  // here across the end of the month.
  expect([at(13, 0), at(19, 20), at(19, 26), at(20, 54)]).toEqual([
    new Date(2026, 0, 31, 14),
    new Date(2026, 0, 31, 19, 30),
    new Date(2026, 0, 31, 21),
    new Date(2026, 1, 1, 14),
  ])
  // The same slot at the same moment: too late for today, but open tomorrow.
  const now = new Date(2026, 0, 31, 15, 56)
  const isGone = (days: number) => isSlotGone({ day: dayAhead(days, now), slot: 1 }, now)
  expect([isGone(0), isGone(1)]).toEqual([true, false])
})

test('a message that arrived without a confirmation is not in the input at the next visit', async () => {
  const { date, reaches, id, page } = await openDate()
  await reaches('ACCEPTED')
  await date.start()
  await reaches('ACTIVE')
  date.input.set('嗯')
  kit.service.faults.add({ path: `/deziv/dates/sessions/${id}/messages`, times: 2, loseAnswer: true })
  // Not awaited yet, because the user must leave while the message is on its way.
  const said = date.say()
  page.leave()
  await said
  // The new visit has to find out from the date's events that the message arrived, and empty the
  // input.
  const again = createDateSession(openPage(), id, dialogs())
  const answered = () => waitUntil(again.state, ({ value }) => value?.events.at(-1)?.status === 'READY')
  await answered()
  expect(again.input.get()).toBe('')
  // from now on the same text is a new message
  again.input.set('嗯')
  await again.say()
  await answered()
  // The first event has no words of the user. The two equal messages after it show that the second
  // wasn't taken for a repeat.
  expect(again.state.get().value?.events.map(({ userContent }) => userContent)).toEqual(['', '嗯', '嗯'])
})

test('a message that the user continues after a lost answer is not sent twice if it arrives late', async () => {
  const { date: first, page, reaches, id } = await openDate()
  await reaches('ACCEPTED')
  await first.start()
  await reaches('ACTIVE')
  // The service gets the message only after the app has stopped waiting for it, so at first nobody
  // can tell whether it will arrive.
  kit.service.faults.add({ path: `/deziv/dates/sessions/${id}/messages`, times: 2, arrivesAfter: 4000 })
  first.input.set('今天的风很轻')
  await first.say()
  const longer = '今天的风很轻，适合散步'
  first.input.set(longer)
  // the user leaves while the app waits: the text is not sent behind their back
  const leaving = first.say()
  page.leave()
  await leaving
  expect(toastSlot.get()?.text).toBe('这一句还没有发出')
  // The unsent longer text is there again at the next visit.
  const date = createDateSession(openPage(), id, dialogs())
  await waitUntil(date.input, (text) => text === longer)
  await waitUntil(date.state, ({ value }) => value !== undefined)
  const continued = date.say()
  // Moves the clock on until it is settled what became of the first text. Until then the longer
  // one is held back.
  await moveOnUntil(() => date.state.get().busy === undefined)
  await continued
  // Events without words of the user are left out.
  const said = () => date.state.get().value?.events.flatMap(({ userContent }) => userContent || [])
  await waitUntil(date.state, ({ value }) => value?.events.at(-1)?.status === 'READY' && said()?.length === 1)
  expect([said(), date.input.get(), toastSlot.get()?.text]).toEqual([
    ['今天的风很轻'],
    longer,
    '上一句已经送到，这一句还没有发出',
  ])
  // the user knows now, and may say it all the same
  await date.say()
  expect([said(), date.input.get()]).toEqual([['今天的风很轻', longer], ''])
})

test("an invitation opens its date even if the service's answers are lost", async () => {
  // A message from an earlier test could still be there, and this test expects none.
  toastSlot.clear()
  // The date's page isn't really opened; the calls are only counted.
  const push = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  const askInvitation = vi.fn(async ({ friends }: InvitationInputs) => {
    const [friend] = friends
    return friend && { friend, note: '', scheduledFor: undefined }
  })
  const home = createDatesHome(openPage(), {
    showSending: () => () => {},
    askSettings: async () => undefined,
    askInvitation,
  })
  await waitUntil(home.home.state, ({ loaded }) => loaded)
  kit.service.faults.add({ path: '/deziv/dates/sessions', times: 2, loseAnswer: true })
  const [place] = home.home.state.get().value?.locations ?? []
  if (place) await home.invite(place)
  // The sheet opened once, one page was opened and no failure was shown, so the repeat found the
  // date that the first request had made.
  expect([askInvitation.mock.calls.length, push.mock.calls.length, toastSlot.get()?.text]).toEqual([1, 1, undefined])
  push.mockRestore()
})

test('an unconfirmed purchase is not paid twice, even if the date is reloaded while the shop is open', async () => {
  let visits = 0
  const confirmPurchase = vi.fn(async () => true)
  const { date, reaches, id } = await openDate('', {
    confirmPurchase,
    async openShop(_date, scene) {
      // At the second visit the date is reloaded while the shop is open. The purchase of the first
      // visit becomes known in that moment, before the user has chosen the item again.
      visits++
      if (visits === 2) {
        await date.reload()
        await waitUntil(date.state, ({ value }) => value?.events.at(-1)?.status === 'READY')
      }
      return scene.shopItems[0]
    },
  })
  await reaches('ACCEPTED')
  await date.start()
  await reaches('ACTIVE')
  await waitUntil(date.scene, ({ value }) => (value?.shopItems.length ?? 0) > 0)
  const coins = purse()?.virtual ?? 0
  const path = `/deziv/dates/sessions/${id}`
  kit.service.faults.add({ path: `${path}/purchases`, times: 2, loseAnswer: true })
  // The date can't be loaded after the lost answers either, so the first visit ends without
  // knowing whether the item was bought.
  kit.service.faults.add({ path, method: 'GET', times: 1, refuse: { code: 500 } })
  await date.shop()
  await date.shop()
  expect([coins - (purse()?.virtual ?? 0), toastSlot.get()?.text]).toEqual([
    12,
    expect.stringContaining('已经买下，这次没有再付款'),
  ])
  // from now on the same item is a new purchase, for which the current balance is loaded
  purse()?.book('virtual', 1 - (purse()?.virtual ?? 0), '花掉')
  // The date is loaded with a balance of 1, and the 99 are added afterwards. The dialog can only
  // be given 100 if the shop loads the balance again, and 100 less the price of 12 leaves 88.
  await date.reload()
  purse()?.book('virtual', 99, '收到')
  await date.shop()
  expect([purse()?.virtual, confirmPurchase.mock.lastCall]).toEqual([88, [expect.anything(), expect.anything(), 100]])
})

test('another item waits for an unconfirmed purchase, and is not bought if that has succeeded', async () => {
  let wanted = 0
  // Reads the variable at each visit, so that the test can switch to another item later.
  const { date, reaches, id } = await openDate('', { openShop: async (_date, scene) => scene.shopItems[wanted] })
  await reaches('ACCEPTED')
  await date.start()
  await reaches('ACTIVE')
  await waitUntil(date.scene, ({ value }) => (value?.shopItems.length ?? 0) > 0)
  const coins = purse()?.virtual ?? 0
  kit.service.faults.add({ path: `/deziv/dates/sessions/${id}/purchases`, times: 2, arrivesAfter: 4000 })
  await date.shop()
  wanted = 1
  // Not awaited, because this purchase waits for the outcome of the first one, and the test taps
  // again in the meantime.
  const other = date.shop()
  await waitUntil(date.state, ({ busy }) => busy === 'purchase')
  await date.shop()
  expect(toastSlot.get()?.text).toBe('上一步还没有完成，请稍候')
  await moveOnUntil(() => date.state.get().busy === undefined)
  await other
  // Only the 12 coins of the first item are gone. The second item was not bought, and the user is
  // told why.
  expect([coins - (purse()?.virtual ?? 0), toastSlot.get()?.text]).toEqual([
    12,
    expect.stringContaining('已经买下，这次没有再付款'),
  ])
})
