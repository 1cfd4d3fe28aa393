/*
 * Runs the time mail feature against a simulated service on a fast clock, from the writing desk
 * through the mailbox to the opened letter. Most tests add faults to the service, such as lost
 * answers or refusals, and then compare the energy spent, the questions asked and the number of
 * times the page was closed. The rule behind many of them is that a letter with an unknown outcome
 * must be neither paid twice nor lost.
 */
import { expect, test, vi } from 'vitest'
import { writeChinaTime } from '@/core/chinaTime'
import { moveOnUntil, runFastClock, waitForAnswers, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { toastSlot } from '@/ui/feedback/slots'
import { fetchTimeMailHome, fetchTimeMailLetters, sendTimeMailLetter } from './api'
import { deliveryMoment } from './deliveries'
import { createWritingDesk } from './desk/writingDesk'
import { formatLetterTime, letterStatusStyle, readTimeMailLetter, type TimeMailLetter } from './letter'
import { createOpenedLetter } from './letter/openedLetter'
import { createMailbox } from './mailbox/mailbox'
import { letterCosts, postageBreakdownText, postageSummaryText, readTimeMailHome } from './postOffice'

/**
 * Reads the time at each call and not once, so the service follows the fast clock that is started
 * below.
 */
const kit = runTestService({ now: () => Date.now() })
runFastClock()

/**
 * Passes the sent letter to the page's `close`, so a test can count the calls and read the letter
 * from the first argument.
 */
const leave = (page: { close(sent?: TimeMailLetter): void }, sent?: TimeMailLetter) => page.close(sent)
/**
 * A page that counts as visible and doesn't run its closing callbacks. Tests set `alive` to false
 * to end a visit.
 */
const openPage = () => ({ alive: true, isCurrent: () => true, onClose: () => () => {}, close: vi.fn() })
/**
 * Returns the matching requests themselves, so tests take the length. Paths for a retry or a
 * cancellation end differently and are left out.
 */
const sentCount = () => kit.service.seen.filter(({ method, path }) => method === 'POST' && path.endsWith('/letters'))
const energy = () => kit.service.state.people.get('20001')?.purse.energy ?? 0

/**
 * Both dialogs agree unless a test says otherwise. The home data are loaded once here, which
 * matters for tests that count those requests.
 */
async function openDesk(page = openPage(), askAnother = vi.fn(async () => true)) {
  const confirmPosting = vi.fn(async () => true)
  const home = await fetchTimeMailHome()
  const desk = createWritingDesk(page, home, { confirmPosting, askAnother, leave })
  return { desk, page, home, confirmPosting, askAnother, agentId: home.friends[0]?.id ?? '' }
}

test("a letter is paid once if the service's answers are lost, and a changed version needs a confirmation", async () => {
  const { desk, page, agentId, askAnother } = await openDesk()
  const before = energy()
  // Nothing has been written yet, so the missing recipient is reported first and no energy is
  // spent.
  await desk.send()
  expect(toastSlot.get()?.text).toBe('先选择一位收件人')
  desk.write({ agentId, body: '  今晚的月亮很圆。 ', stampCode: 'TRAIN' })
  const path = '/deziv/time-mail/letters'
  // Two lost answers cover the first attempt and its automatic repetition. The letter does arrive,
  // but the desk can't know it.
  kit.service.faults.add({ path, method: 'POST', times: 2, loseAnswer: true })
  // the sent letters can't be loaded either
  kit.service.faults.add({ path, method: 'GET', times: 1, gatewayStatus: 504 })
  await desk.send()
  // 50 for the postage and 10 for the stamp, although two requests were made. The page stays open
  // and the draft keeps even its outer spaces, because the outcome is unknown.
  expect([before - energy(), page.close.mock.calls.length, desk.draft.get().body]).toEqual([
    60,
    0,
    '  今晚的月亮很圆。 ',
  ])

  desk.write({ body: '今晚的月亮很圆，像你上次画的那个。' })
  // The user declines to send a second letter, so the number of requests must stay at 2.
  askAnother.mockResolvedValueOnce(false)
  await desk.send()
  expect([before - energy(), askAnother.mock.calls.length, sentCount().length]).toEqual([60, 1, 2])
  // by now the app knows that the first one has arrived
  await desk.send()
  // The second letter costs another 60. No second question is asked, because the first letter is
  // no longer in doubt.
  expect([before - energy(), askAnother.mock.calls.length, page.close.mock.calls.length]).toEqual([120, 1, 1])
})

test("a letter counts as sent if it is among the sent ones, even if the service's answers are lost", async () => {
  const { desk, page, agentId } = await openDesk()
  desk.write({ agentId, body: '下雪了。' })
  // Unlike in the test above, the list of sent letters can be loaded, and this is what settles the
  // outcome.
  kit.service.faults.add({ path: '/deziv/time-mail/letters', method: 'POST', times: 2, loseAnswer: true })
  await desk.send()
  expect([toastSlot.get()?.text, page.close.mock.calls.length]).toEqual(['信件已经寄出', 1])
})

// A refusal is a clear answer, so the draft simply stays and can be sent again.
test('a refused letter is stored on the device until it has been sent', async () => {
  const first = await openDesk()
  first.desk.write({ agentId: first.agentId, subject: '冬天', body: '写到一半' })
  kit.service.faults.add({
    path: '/deziv/time-mail/letters',
    method: 'POST',
    times: 1,
    refuse: { code: 400, message: '稍等' },
  })
  await first.desk.send()
  expect([toastSlot.get()?.text, first.desk.draft.get().body]).toEqual(['稍等', '写到一半'])
  // the prices are loaded again, because a changed price may be the reason
  await waitUntil(first.desk.home.state, ({ loading }) => !loading)
  // One request comes from opening the desk and one from the refusal.
  expect(kit.service.seen.filter(({ path }) => path === '/deziv/time-mail/home')).toHaveLength(2)
  const countKept = async () => (await devicePrefs.keys('kept_work')).length
  // The draft is written to the device in the background, so the test waits until the key appears,
  // and later until it is gone.
  while ((await countKept()) === 0) await waitForAnswers()
  await first.desk.send()
  while ((await countKept()) > 0) await waitForAnswers()
})

test('the mailbox shows one folder at a time, and updates a letter until its reply has arrived', async () => {
  const home = await fetchTimeMailHome()
  const mailbox = createMailbox(openPage())
  await waitUntil(mailbox.letters.state, ({ loading }) => !loading)
  // Kept for the end, where the answered letter must have raised the number by one.
  const inbox = mailbox.letters.state.get().items.length
  // Due at once, with a free paper and a free stamp, so the postage of 50 is all it may cost.
  const letter = {
    agentId: home.friends[0]?.id ?? '',
    subject: '',
    body: '等你回信',
    paperCode: 'PLAIN_IVORY',
    stampCode: 'STAR',
    scheduledAt: writeChinaTime(new Date()),
    isReplyRequested: true,
    maxAcceptedCost: 50,
  }
  await sendTimeMailLetter(letter, 'one')
  mailbox.switchFolder('SENT')
  // Checked without waiting: the old folder's letters have to disappear in the same step as the
  // switch.
  expect(mailbox.letters.state.get().items).toEqual([])
  // Goes back and forth before an answer can arrive. The list must end up with the folder chosen
  // last, whichever request is answered first.
  mailbox.switchFolder('INBOX')
  mailbox.switchFolder('SENT')
  await waitUntil(mailbox.letters.state, ({ loading }) => !loading)
  expect(mailbox.letters.state.get().items[0]).toMatchObject({ body: '等你回信', replyStatus: 'PENDING' })
  // The test asks for no refresh here; the mailbox's own polling has to bring the reply, which it
  // does as long as a shown letter waits for one.
  await waitUntil(mailbox.letters.state, ({ items }) => items[0]?.replyStatus === 'READY')
  mailbox.switchFolder('INBOX')
  await waitUntil(mailbox.letters.state, ({ items }) => items.length === inbox + 1)
})

test('a failed reply can be requested again for free, and a scheduled letter can be withdrawn', async () => {
  const { desk, agentId, page } = await openDesk()
  // The simulated service lets the reply to this text fail.
  desk.write({ agentId, body: '#失败', delivery: 'NOW' })
  await desk.send()
  // The desk hands the sent letter to `close`, which saves looking it up.
  const sent: TimeMailLetter = page.close.mock.calls[0]?.[0]
  const opened = createOpenedLetter(openPage(), sent.id, sent)
  await waitUntil(opened.state, ({ value }) => value?.replyStatus === 'FAILED')
  const before = energy()
  // The retry reaches the service, but its answer is lost. The user is still told that it worked,
  // and the energy stays as it was.
  kit.service.faults.add({ path: `/deziv/time-mail/letters/${sent.id}/reply/retry`, times: 1, loseAnswer: true })
  await opened.waitAgain()
  expect(toastSlot.get()?.text).toBe('邮差重新出发了，本次重试不会重复扣费')
  await waitUntil(opened.state, ({ value }) => value?.replyStatus === 'READY')
  expect(energy()).toBe(before)

  // The letter sent above was delivered at once, so the scheduled one has to be among those the
  // service already holds.
  const { items } = await fetchTimeMailLetters('SENT', 0)
  const scheduled = items.find(({ deliveryStatus }) => deliveryStatus === 'SCHEDULED')
  if (!scheduled) throw new Error('nothing is scheduled')
  const waiting = createOpenedLetter(openPage(), scheduled.id, scheduled)
  // Declining the question leaves the letter scheduled.
  await waiting.withdraw(async () => false)
  expect(waiting.state.get().value?.deliveryStatus).toBe('SCHEDULED')
  // the letter is also open on another device
  const elsewhere = createOpenedLetter(openPage(), scheduled.id, scheduled)
  // Must have finished loading before the withdrawal below. Otherwise it could load the cancelled
  // state, and the refused attempt would show nothing.
  await waitUntil(elsewhere.state, ({ loading }) => !loading)
  await waiting.withdraw(async () => true)
  expect(waiting.state.get().value?.deliveryStatus).toBe('CANCELLED')
  // The second device still believes that the letter is scheduled. The refusal makes it load the
  // letter again, and it ends up cancelled there, too.
  kit.service.faults.add({ path: `/deziv/time-mail/letters/${scheduled.id}/cancel`, times: 1, refuse: { code: 409 } })
  await elsewhere.withdraw(async () => true)
  await waitUntil(elsewhere.state, ({ value }) => value?.deliveryStatus === 'CANCELLED')
})

test('shows the price of a letter, its delivery time and its state', () => {
  const home = readTimeMailHome({ stationeries: [{ code: 'MOON', energyCost: 100, owned: true }] })
  // The stamps are missing in the object, so the 8 built-in ones are used. The paper is owned,
  // which leaves 50 + 10.
  expect([home.stamps.length, home.maxScheduleDays, letterCosts(home, 'MOON', 'TRAIN').total]).toEqual([8, 365, 60])
  // An empty object gives the built-in papers, where MOON isn't owned and costs 100.
  const costs = letterCosts(readTimeMailHome({}), 'MOON', 'TRAIN')
  expect([postageSummaryText(costs), postageBreakdownText(costs)]).toEqual([
    '邮资 50 + 信纸买断 100 + 邮票 10 能量',
    '邮资 50 + 信纸买断 100 + 邮票 10/次 · 共 160 能量',
  ])
  // The last day of a month, shortly before midnight. February 2026 has 28 days, so the 31st of it
  // rolls over to March 3, and tomorrow is already in the next month.
  const january = new Date(2026, 0, 31, 23, 30)
  expect([deliveryMoment('MONTH', january), deliveryMoment('TOMORROW', january)]).toEqual([
    new Date(2026, 2, 3, 9),
    new Date(2026, 1, 1, 8),
  ])
  expect(writeChinaTime(new Date(2026, 1, 1, 8))).toBe('2026-02-01T08:00:00.000')
  expect([formatLetterTime(new Date(2025, 0, 5, 8, 7), january), formatLetterTime(undefined)]).toEqual([
    '2025年1月5日 08:07',
    '时间未知',
  ])
  // The fields may be in snake case with numbers or in camel case with booleans; both spellings
  // appear below.
  const labelOf = (fields: object) => letterStatusStyle(readTimeMailLetter({ id: 1, ...fields })).label
  // The last one shows the order of precedence: a withdrawn letter is shown as such even if it has
  // a reply.
  expect([
    labelOf({ reply_requested: 1 }),
    labelOf({}),
    labelOf({ deliveryStatus: 'CANCELLED', replyStatus: 'READY', replyRequested: true }),
  ]).toEqual(['等待回信', '已送达', '已撤回'])
})

test('if a letter may have been sent, the next visit also asks before sending a changed version', async () => {
  const page = openPage()
  const first = await openDesk(page)
  // A paper that has to be bought, so the price on the next visit shows whether the purchase was
  // noticed.
  first.desk.write({ agentId: first.agentId, body: '风停了。', paperCode: 'MOON' })
  const path = '/deziv/time-mail/letters'
  kit.service.faults.add({ path, method: 'POST', times: 2, loseAnswer: true })
  // With the list unavailable as well, the first visit ends without knowing whether the letter
  // arrived.
  kit.service.faults.add({ path, method: 'GET', times: 1, gatewayStatus: 504 })
  await first.desk.send()
  first.desk.write({ body: '风停了，雪还在下。' })
  const isKept = async () => {
    const keys = await devicePrefs.keys('kept_work')
    return (await Promise.all(keys.map((key) => devicePrefs.readText(key)))).some((text) => text?.includes('雪还在下'))
  }
  // Waits for the changed text and not just for a key, since the earlier version may have been
  // stored first.
  while (!(await isKept())) await waitForAnswers()
  // Ends the first visit, so that only the next desk works with the stored draft.
  page.alive = false

  const next = await openDesk()
  await waitUntil(next.desk.draft, ({ body }) => body.includes('雪还在下'))
  await next.desk.send()
  // The doubt has to survive the change of visits: the new desk asks although it has sent nothing
  // itself.
  expect(next.askAnother).toHaveBeenCalledTimes(1)
  // the paper was bought with the first letter
  expect(next.confirmPosting.mock.calls).toMatchObject([[{ costs: { paper: 0, total: 50 } }]])
})

test('a letter that may have been sent stays on the device until it is found among the sent ones', async () => {
  const page = openPage()
  const first = await openDesk(page)
  // The text isn't changed after sending, unlike in the test before, so there is no new version to
  // restore.
  first.desk.write({ agentId: first.agentId, body: '灯亮了。' })
  const path = '/deziv/time-mail/letters'
  kit.service.faults.add({ path, method: 'POST', times: 2, loseAnswer: true })
  kit.service.faults.add({ path, method: 'GET', times: 1, gatewayStatus: 504 })
  await first.desk.send()
  const countKept = async () => (await devicePrefs.keys('kept_work')).length
  while ((await countKept()) === 0) await waitForAnswers()
  page.alive = false

  let answer = () => {}
  // Holds back the list of sent letters until `answer` is called. The promise runs its function at
  // once, so the empty `answer` above is replaced before anything can call it.
  kit.service.faults.add({ path, method: 'GET', times: 1, until: new Promise<void>((tell) => (answer = tell)) })
  const next = await openDesk()
  await next.desk.home.refresh()
  await waitForAnswers()
  await waitForAnswers()
  // While the list is on its way, the letter is neither offered as a draft nor removed from the
  // device.
  expect([next.desk.draft.get().body, await countKept()]).toEqual(['', 1])
  answer()
  // Once the letter is found among the sent ones, the stored copy goes away, and the draft stays
  // empty.
  while ((await countKept()) > 0) await waitForAnswers()
  expect(next.desk.draft.get().body).toBe('')
})

test('after a letter with an unknown outcome, the next one is offered at the current price', async () => {
  const { desk, agentId, confirmPosting } = await openDesk()
  desk.write({ agentId, body: '雨。', paperCode: 'MOON' })
  const path = '/deziv/time-mail/letters'
  kit.service.faults.add({ path, method: 'POST', times: 2, loseAnswer: true })
  // Fails once only, so the list can be loaded when the next letter is sent.
  kit.service.faults.add({ path, method: 'GET', times: 1, gatewayStatus: 504 })
  await desk.send()
  desk.write({ body: '雨停了。' })
  await desk.send()
  // The first letter is offered for 50 + 100. It did arrive and bought the paper, so the second
  // costs only the postage.
  expect(confirmPosting.mock.calls).toMatchObject([[{ costs: { total: 150 } }], [{ costs: { total: 50 } }]])
})

test('a letter that arrives late, while the user sends it again, is found and paid once', async () => {
  const { desk, agentId, page, confirmPosting } = await openDesk()
  const before = energy()
  desk.write({ agentId, body: '天亮了。' })
  const path = '/deziv/time-mail/letters'
  // Has no limit, so every attempt fails with an unclear status until `stop` is called.
  const stop = kit.service.faults.add({ path, method: 'POST', refuse: { code: 504, status: 504 } })
  await desk.send()
  stop()
  // Uses the open dialog as the moment at which the first attempt reaches the service after all,
  // just before the user agrees to send it again.
  confirmPosting.mockImplementationOnce(async () => {
    const keys = await devicePrefs.keys('outbox_v1')
    const texts = await Promise.all(keys.map((key) => devicePrefs.readText(key)))
    // The delayed letter must carry the id under which the desk stored it, because the service
    // recognizes a repeated letter by that id.
    const { id } = JSON.parse(texts.find((text) => text?.includes('天亮了')) ?? '{}')
    const letter = { subject: '', paperCode: 'PLAIN_IVORY', stampCode: 'STAR', isReplyRequested: true }
    const scheduledAt = writeChinaTime(new Date())
    await sendTimeMailLetter({ ...letter, agentId, body: '天亮了。', scheduledAt, maxAcceptedCost: 50 }, id)
    await vi.advanceTimersByTimeAsync(8000)
    // Even the repeated attempts get no answer, so the letter has to be found in the list of sent
    // ones.
    kit.service.faults.add({ path, method: 'POST', times: 2, loseAnswer: true })
    return true
  })
  await desk.send()
  expect([before - energy(), toastSlot.get()?.text, page.close.mock.calls.length]).toEqual([50, '信件已经寄出', 1])
})

test('when the postage has changed, the next confirmation shows the new price', async () => {
  const known = await fetchTimeMailHome()
  const confirmPosting = vi.fn(async () => true)
  const dialogs = { confirmPosting, askAnother: async () => true, leave }
  // The desk believes in a postage of 40, while the service charges 50.
  const desk = createWritingDesk(openPage(), { ...known, postage: 40 }, dialogs)
  desk.write({ agentId: known.friends[0]?.id ?? '', body: '涨价了吗' })
  await desk.send()
  expect(toastSlot.get()?.text).toBe('邮资有变化，请重新确认')
  await desk.send()
  // The first confirmation shows the old price and sends nothing. The second shows the new one
  // without the user reloading the page.
  expect(confirmPosting.mock.calls).toMatchObject([[{ costs: { total: 40 } }], [{ costs: { total: 50 } }]])
})

test('a letter that was only sent at the second attempt causes no question before the next letter', async () => {
  const { desk, agentId, askAnother, page } = await openDesk()
  const path = '/deziv/time-mail/letters'
  // None of the attempts during this time is accepted, so there is no first letter that could be
  // in doubt later.
  const stop = kit.service.faults.add({ path, method: 'POST', refuse: { code: 504, status: 504 } })
  desk.write({ agentId, body: '起雾了。' })
  await desk.send()
  stop()
  // Changes the letter between the attempts, but to another free paper.
  desk.write({ paperCode: 'PLAIN_MIST' })
  await desk.send()
  expect(page.close).toHaveBeenCalledTimes(1)
  desk.write({ body: '雾散了。' })
  await desk.send()
  // Both letters are sent without the question about a second one, since the success of the first
  // has settled the matter.
  expect([page.close.mock.calls.length, askAnother.mock.calls.length]).toEqual([2, 0])
})

test('a changed letter waits for the first version, and is not sent if the user declines to send both', async () => {
  const { desk, agentId, askAnother } = await openDesk(
    undefined,
    vi.fn(async () => false),
  )
  const before = energy()
  desk.write({ agentId, body: '船来了。' })
  // The requests reach the service only after a delay of 4000 ms, so the first version is still
  // under way when the changed one is sent.
  kit.service.faults.add({ path: '/deziv/time-mail/letters', method: 'POST', times: 2, arrivesAfter: 4000 })
  await desk.send()
  desk.write({ body: '船来了，又走了。' })
  // Not awaited, because it waits for the first version and the clock has to be moved on
  // meanwhile.
  void desk.send()
  await moveOnUntil(() => !desk.isSending.get())
  // One question is asked, and after the refusal only the first version has been paid.
  expect([askAnother.mock.calls.length, before - energy()]).toEqual([1, 50])
})
