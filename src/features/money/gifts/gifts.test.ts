/*
 * Plays the gift flow against a test service, from the choice in the sheet to the payment and the
 * banners that follow. A test opens a sheet, sends, awaits the request that the sheet handed over,
 * and then compares the purse's ledger or the requests that the service saw. Faults put into the
 * service delay a request or lose its answer, which shows when a repeated send has to count as the
 * same gift and when as a new one. The last test needs no sheet: it drives the two banner lanes
 * with fake timers.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fetchGiftFeed, type PendingGift } from '@/shared/gifts'
import { giftNoticeText } from './cards'
import { createGiftChoice } from './giftChoice'
import { createGiftLanes } from './giftLanes'
import { giftImagePath } from './giftPicture'

/**
 * The tests compare whole ledgers, such as [-10] or an empty one, so they rely on starting with a
 * purse without earlier entries.
 */
const kit = runTestService()
const AGENT = '10003'
/**
 * A function, so that an assertion reads the sender's purse as it is at that moment.
 */
const purse = () => kit.service.state.people.get('20001')?.purse

/**
 * Opens a sheet as a user would and collects what it hands over in `sent`. Loading is awaited
 * because the tests read the selected gift and the restored message right afterwards.
 */
async function openSheet() {
  const sent: PendingGift[] = []
  const choice = createGiftChoice(AGENT, (gift) => sent.push(gift))
  await choice.load()
  return { choice, sent }
}

// The lane test replaces the timers. Restoring them here also works when that test fails halfway.
afterEach(() => vi.useRealTimers())

test("two taps send one gift, and the agent's author gets a share", async () => {
  const { choice, sent } = await openSheet()
  expect(choice.state.get().selected?.price).toBe(10)
  // A message of spaces counts as none: the event below carries an empty one.
  choice.write('  ')
  choice.send()
  choice.send()
  expect(sent).toHaveLength(1)
  const result = await sent[0]?.sending
  expect(result).toMatchObject({ alreadyProcessed: false, event: { giftName: '心跳糖果', message: '' } })
  // The single entry equals the price of 10 that was selected at the start, so the second tap cost
  // nothing.
  expect(
    purse()
      ?.ledger('copper')
      .map(({ change }) => change),
  ).toEqual([-10])
  const author = kit.service.state.people.get(kit.service.state.agents.get(AGENT)?.authorId ?? '')
  expect(author?.purse.ledger('energy')[0]?.change).toBe(6)
})

// The service handles the first request and only its answer is lost. The next sheet must therefore
// repeat that same request, or the user would pay twice.
test('a gift whose answer is lost can be sent again with its message, and is paid once', async () => {
  const first = await openSheet()
  const gift = first.choice.state.get().catalogue[1]
  if (gift) first.choice.select(gift)
  first.choice.write('晚安')
  kit.service.faults.add({ path: '/ai/gifts/send/coin', times: 1, loseAnswer: true })
  first.choice.send()
  await expect(first.sent[0]?.sending).rejects.toThrow()

  const again = await openSheet()
  expect(again.choice.state.get()).toMatchObject({ message: '晚安', selected: { giftCode: 'wish-bottle' } })
  again.choice.send()
  // The service recognises the repeated request, which is why the ledger still has one entry.
  expect((await again.sent[0]?.sending)?.alreadyProcessed).toBe(true)
  expect(purse()?.ledger('copper')).toHaveLength(1)

  // the gift was delivered, so its message isn't restored
  const third = await openSheet()
  expect(third.choice.state.get().message).toBe('')
})

// Here nothing was lost, so the second gift must not be taken for a repetition of the first,
// although gift, agent and message are equal.
test('two equal gifts are both sent and paid, even if the first is still being sent', async () => {
  kit.service.faults.add({ path: '/ai/gifts/send/coin', times: 1, delay: 400 })
  // Both sheets are open before either one sends, and the delay of 400 keeps the first request
  // running when the second starts.
  const [first, second] = [await openSheet(), await openSheet()]
  first.choice.send()
  second.choice.send()
  const results = await Promise.all([first, second].map(({ sent }) => sent[0]?.sending))
  expect(results.map((result) => result?.alreadyProcessed)).toEqual([false, false])
  expect(purse()?.ledger('copper')).toHaveLength(2)
})

test('without enough coins, nothing is paid, the message is kept, and the next try has a new id', async () => {
  const { choice, sent } = await openSheet()
  // The last gift of the catalogue costs more than the purse holds.
  const crown = choice.state.get().catalogue.at(-1)
  if (crown) choice.select(crown)
  choice.write('都给你')
  choice.send()
  await expect(sent[0]?.sending).rejects.toMatchObject({ code: 40203 })
  expect(purse()?.ledger('copper')).toEqual([])
  // the message can also be changed in a sheet that is closed again
  ;(await openSheet()).choice.write('都给你，真的')
  // The gift is restored along with the message, and the message is the one written last, although
  // that sheet sent nothing.
  const again = await openSheet()
  expect(again.choice.state.get()).toMatchObject({ message: '都给你，真的', selected: crown })
  again.choice.send()
  await expect(again.sent[0]?.sending).rejects.toMatchObject({ code: 40203 })
  // Two refused tries must show two different ids. A refusal is a final answer, unlike a lost one,
  // so its id isn't used again.
  const tries = kit.service.seen.filter(({ path }) => path === '/ai/gifts/send/coin')
  expect(new Set(tries.map(({ body }) => (body as { requestId: string }).requestId)).size).toBe(2)
})

test('gifts are shown one after the other in two lanes, and the second lane starts later', async () => {
  // Just the two functions that the lanes use for their delay are faked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const ends: (() => void)[] = []
  const page = { alive: true, onClose: (end: () => void) => () => void ends.push(end) }
  const ticker = createGiftLanes(page, AGENT)
  // `createGiftLanes` starts loading without returning a promise, so the first banner has to be
  // waited for.
  await vi.waitFor(() => expect(ticker.lanes.get()).toHaveLength(1))
  vi.advanceTimersByTime(4000)
  const feed = await fetchGiftFeed(AGENT)
  // Turns the shown gifts into their places in the feed, so that the expected values follow the
  // lanes' formula (lane + 2 * run) % length.
  const shown = () => ticker.lanes.get().map(({ gift }) => feed.findIndex(({ id }) => id === gift.id))
  expect(shown()).toEqual([0, 1])
  // Lane 0 moves to run 1 and shows place 0 + 2 * 1 = 2, while lane 1 keeps its banner.
  ticker.next(0)
  expect(shown()).toEqual([2, 1])
  ticker.next(0)
  ticker.next(1)
  // With four gifts, lane 0 in run 2 wraps around to 4 % 4 = 0, and lane 1 in run 1 shows 1 + 2 =
  // 3.
  expect(shown()).toEqual([0, 3])
  const [gift] = feed
  expect(gift && giftNoticeText({ ...gift, senderName: ' ', giftName: '玫瑰', message: '晚安' })).toBe(
    '一位住客 送了玫瑰，并说“晚安”',
  )
  // An unknown key falls back to the candy picture, and a known key is found despite spaces and
  // capitals.
  expect(giftImagePath('rocket')).toBe(giftImagePath(' Heart-Candy '))
})
