/*
 * Tests the checkup of an agent's phone against the test service, mainly that the user pays
 * exactly once for each report. Most tests open a page, borrow the phone with `openPhone`, and
 * then make answers get lost, requests fail or prices change. They compare what the page's state
 * shows with the payments that the service has recorded. Time runs on a fast clock, so writing a
 * report or the end of the loan needs no real waiting.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { APPS } from '#service/shared/phone/checkupApps'
import { ApiException } from '@/core/api'
import { breakConnection, moveOnUntil, runFastClock, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { createCheckup } from './checkup'
import { type CheckupItem, readUnlockState } from './records'

/**
 * The service reads the same clock as the page, so moving the time ahead ends the loan on both
 * sides.
 */
const tester = runTestService({ now: () => Date.now() })
runFastClock()

const AGENT = '10001'
const TASKS = '/deziv/check-in/tasks'

/**
 * Provides just the parts of a page that the checkup needs here: whether it is open, and a way to
 * be told when it closes.
 */
function openPage() {
  const closers: (() => void)[] = []
  const page = {
    alive: true,
    isCurrent: () => page.alive,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
  }
  const close = () => {
    page.alive = false
    for (const one of closers) one()
  }
  return { checkup: createCheckup(page, AGENT), close }
}

/** Opens the page and unlocks the phone. */
async function openPhone() {
  const opened = openPage()
  const { checkup } = opened
  await checkup.refresh()
  await checkup.askForPhone()
  // Asking may set off another load. Waiting for its end lets a test start from a settled state.
  await waitUntil(checkup.state, ({ loading }) => !loading)
  // Looks the item up anew at each call. A result that is kept in a variable is a snapshot with
  // the old price and report, which several tests use on purpose.
  const find = (type: string) => checkup.state.get().value?.items.find((item) => item.type === type) as CheckupItem
  return { ...opened, find }
}
/**
 * Reads the service's ledger instead of the page's state, so a double payment is noticed even if
 * the page doesn't know of it.
 */
const payments = () =>
  [...tester.service.state.people.values()]
    .find(({ phone }) => phone === '13800000001')
    ?.purse.ledger('energy')
    .filter(({ reason }) => reason.startsWith('查岗')) ?? []

test('a report is ordered and paid once, and appears when it is finished', async () => {
  const { checkup, find } = await openPhone()
  expect((checkup.state.get().value?.unlock.openUntil ?? 0) - Date.now()).toBeGreaterThan(500_000)
  const before = checkup.state.get().value?.energy ?? 0
  expect(await checkup.check(find('NOTES'))).toMatchObject({ isPending: true })
  // The new balance is there as soon as the order is accepted, before the report is finished.
  expect(checkup.state.get().value?.energy).toBe(before - 15)
  // a report that is being written isn't ordered again
  await checkup.check(find('NOTES'))
  await waitUntil(checkup.state, () => find('NOTES').latestReportId !== '')
  expect(payments()).toHaveLength(1)
})

test('after the agent has taken its phone back, it no longer says that it is lending it', async () => {
  const { checkup } = await openPhone()
  const reply = () => checkup.state.get().value?.unlock.reply
  // The reply belongs to the loan: it has to vanish together with `openUntil`.
  expect(reply()).toBe('给你。看完记得还。')
  await moveOnUntil(() => reply() === '')
  expect(checkup.state.get().value?.unlock.openUntil).toBe(0)
})

test("a report counts as ordered if the answer is lost, and can be ordered again if the request wasn't sent", async () => {
  const { checkup, find } = await openPhone()
  // The service carries out the order, but its answer doesn't arrive.
  tester.service.faults.add({ path: TASKS, times: 1, loseAnswer: true })
  expect(await checkup.check(find('NOTES'))).toMatchObject({ isPending: true })
  // This time the order doesn't reach the service, so trying again is right and has to cost
  // energy.
  breakConnection(TASKS)
  await expect(checkup.check(find('ORDERS'))).rejects.toThrow()
  await checkup.check(find('ORDERS'))
  // One payment for the notes, one for the orders. The broken attempt added none.
  expect(payments()).toHaveLength(2)
})

test('when the outcome of an order is unknown, the next tap finds its report instead of ordering another', async () => {
  const { checkup, find } = await openPhone()
  tester.service.faults.add({ path: TASKS, times: 1, loseAnswer: true })
  // With the catalogue refused as well, the page can't look up whether the order went through, so
  // the check must fail.
  tester.service.faults.add({ path: '/deziv/check-in/catalog', times: 1, refuse: { code: 500, message: '' } })
  await expect(checkup.check(find('MUSIC'))).rejects.toThrow()
  const found = await checkup.check(find('MUSIC'))
  // The second tap settles the open question: it returns the report that was already paid for, and
  // the ledger still has one entry.
  expect([found?.latestReportId !== '', payments().length]).toEqual([true, 1])
  const again = await checkup.check(find('MUSIC'))
  // Once the outcome is known, a further tap is a new order again, with its own report and a
  // second payment.
  expect([again?.latestReportId === found?.latestReportId, payments().length]).toEqual([false, 2])
})

test('a report is not paid for again if the answer was lost but the catalogue already shows it', async () => {
  const { checkup, find } = await openPhone()
  await checkup.check(find('MUSIC'))
  // Keeps the item as it was before the next order, like a page that asks the user about an older
  // list.
  const first = find('MUSIC')
  const lose = async () => {
    // A load that is still running could use up the catalogue fault, which is meant for the check.
    await waitUntil(checkup.state, ({ loading }) => !loading)
    tester.service.faults.add({ path: TASKS, times: 1, loseAnswer: true })
    tester.service.faults.add({ path: '/deziv/check-in/catalog', times: 1, refuse: { code: 500, message: '' } })
    await expect(checkup.check(find('MUSIC'))).rejects.toThrow()
  }
  await lose()
  // the list was loaded while the user was being asked
  await waitUntil(checkup.state, () => find('MUSIC').latestReportId !== first.latestReportId)
  // The item passed in is outdated, but the list already has the newer report. It is returned, and
  // the ledger stays at two: the first order and the one with the lost answer.
  expect([await checkup.check(first), payments().length]).toEqual([find('MUSIC'), 2])
  // The check has just delivered this report, so it no longer counts as unheard.
  expect(await checkup.isUnheard(find('MUSIC'))).toBe(false)

  // or it was loaded before the next tap
  const second = find('MUSIC')
  await lose()
  await waitUntil(checkup.state, () => find('MUSIC').latestReportId !== second.latestReportId)
  // The first call says that the user hasn't been told of this report, and thereby marks it as
  // told. The second call therefore gives false.
  expect([await checkup.isUnheard(find('MUSIC')), await checkup.isUnheard(find('MUSIC'))]).toEqual([true, false])
  await checkup.check(find('MUSIC'))
  // Two orders with lost answers and two ordinary ones, the last of them placed after the unheard
  // report was dealt with.
  expect(payments()).toHaveLength(4)
})

test('a paid report is shown even if the catalogue fails to load', async () => {
  const { checkup, find } = await openPhone()
  // Without `times` the fault isn't limited to one request, so the report id has to come from the
  // answer to the order.
  tester.service.faults.add({ path: '/deziv/check-in/catalog', refuse: { code: 500, message: '' } })
  await checkup.check(find('MUSIC'))
  await waitUntil(checkup.state, ({ loading }) => !loading)
  expect(find('MUSIC').latestReportId).not.toBe('')
})

test("ordering a report fails and costs nothing when the agent's phone is locked again", async () => {
  const { checkup, find } = await openPhone()
  // Jumps 700 seconds ahead, beyond the end of the loan, while the page still holds the catalogue
  // from before.
  vi.setSystemTime(Date.now() + 700_000)
  await expect(checkup.check(find('ORDERS'))).rejects.toThrow(ApiException)
  expect(payments()).toHaveLength(0)
})

test('a report is not ordered at a higher price than the user agreed to, and the new price is shown', async () => {
  const { checkup, find } = await openPhone()
  // Holds the price that the user has seen. It must remain the limit for the order even after the
  // list shows a higher one.
  const agreed = find('NOTES')
  const app = APPS.find(({ type }) => type === 'NOTES') as { energy: number }
  const usual = app.energy
  app.energy = 60
  // The list of apps is shared with the service, so the changed price would leak into the tests
  // that follow.
  onTestFinished(() => {
    app.energy = usual
  })
  await expect(checkup.check(agreed)).rejects.toThrow('价格有变化')
  await waitUntil(checkup.state, () => find('NOTES').requiredEnergy === 60)
  // the list can be loaded again while the user is being asked
  await expect(checkup.check(agreed)).rejects.toThrow('价格有变化')
  // By now the list shows 60, but the item still carries the old price. Taking the price from the
  // list would have ordered the report without the user's consent.
  expect(payments()).toHaveLength(0)
})

test('when a new report fails, the user is told so instead of getting the older one', async () => {
  const { checkup, find } = await openPhone()
  // Creates an older report first, since otherwise there would be nothing that could be returned
  // by mistake.
  await checkup.check(find('MUSIC'))
  const send = vi.mocked(globalThis.fetch)
  const usual = send.getMockImplementation()
  // Answers orders with a task that has already failed, and lets other requests through to the
  // usual service.
  send.mockImplementation((...request) =>
    String(request[0]).includes(TASKS)
      ? Promise.resolve(Response.json({ code: 200, data: { task: { id: '7', status: 'FAILED' }, remainingEnergy: 9 } }))
      : (usual?.(...request) ?? Promise.reject(new Error())),
  )
  await expect(checkup.check(find('MUSIC'))).rejects.toThrow('生成失败，能量已退回')
})

test('reads whether the phone is unlocked from booleans, numbers and texts', () => {
  const isOpen = (unlocked: unknown) => readUnlockState({ unlocked, remainingSeconds: 60 }).openUntil > 0
  // Text is compared without regard to case, and a word such as "yes" doesn't count as unlocked.
  // An open phone gets an end time from the 60 seconds, a locked one 0.
  expect(['TRUE', 1, '1', 'yes', 0].map(isOpen)).toEqual([true, true, true, false, false])
})

test("the agent's reply to a request for its phone is shown even if the service's answer is lost", async () => {
  // With this account the agent refuses, which the expectations below rely on.
  await tester.signIn('13800000002')
  const { checkup } = openPage()
  await checkup.refresh()
  tester.service.faults.add({ path: '/deziv/check-in/unlock', times: 1, loseAnswer: true })
  await checkup.askForPhone()
  const { unlock } = checkup.state.get().value ?? {}
  expect(unlock?.reply).not.toBe('')
  // A refusal comes with a time in the future from which the user may ask again, while `openUntil`
  // stays 0.
  expect((unlock?.mayAskFrom ?? 0) - Date.now()).toBeGreaterThan(0)
  expect(unlock?.openUntil).toBe(0)
})
