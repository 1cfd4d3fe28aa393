/*
 * Plays the game against a test service that loses, delays or refuses answers, and checks that
 * moves and payments still happen once. `openTable` starts a match, opens a table on it and
 * returns helpers to read it, to wait for the user's turn and to cause a fault. The later tests
 * need no table: they pass fixed matches to the functions that compute what is shown and who has
 * won.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runFastClock, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { startLandlordMatch } from './api'
import { hasUserWon, isFinished, lastActionNo, readCardList, readLandlordMatch } from './landlordMatch'
import { createLandlordTable } from './landlordTable'
import { readShownTable } from './shownTable'

const kit = runTestService()
runFastClock()

/**
 * Keeps the request ids different across the tests: `cards 1`, then `cards 2`.
 */
let starts = 0
beforeEach(() => {
  for (const agentId of ['10001', '10002']) kit.service.state.phone.befriend('20001', agentId)
})

async function openTable() {
  await startLandlordMatch(['10001', '10002'], { requestId: `cards ${++starts}`, maxAcceptedCost: 50 })
  const table = createLandlordTable(openTestPage(), { play: vi.fn() })
  const read = () => {
    const { value } = table.state.get()
    if (!value) throw new Error('no match')
    return value
  }
  /** Waits for the user's next turn, or for the end. */
  const rest = () =>
    waitUntil(table.shownNo, (shownNo) => shownNo === undefined).then(() => waitUntil(table.state, ({ busy }) => !busy))
  // The table starts its first load without waiting for it, and `read` throws until a match is
  // there.
  await waitUntil(table.state, ({ value }) => value !== undefined)
  const lose = (action: string) =>
    kit.service.faults.add({ path: `/sim/doudizhu/${action}`, times: 1, loseAnswer: true })
  return { table, read, rest, lose }
}

test('a whole game with lost answers: each move is made once, and the next game is paid once', async () => {
  const { table, read, rest, lose } = await openTable()
  lose('bid')
  await table.bid(true)
  await rest()
  expect([read().landlordSeat, read().myHand.length, read().actions.length]).toEqual(['SEAT_USER', 20, 1])

  // The first and the sixth card of a sorted hand can't have the same rank, as a rank has at most
  // four cards. The service refuses the two as a play, so the hand stays at 20 and the choice is
  // kept.
  const [high = 0, , , , , low = 0] = read().myHand
  for (const card of [high, low]) table.toggle(card)
  await table.play()
  expect([[...table.chosen.get()], read().myHand.length]).toEqual([[high, low], 20])
  // the first card is played, but the answer gets lost, and the next load fails
  table.toggle(high)
  // The toggle has taken `high` out of the choice, so only `low` is played.
  lose('play')
  kit.service.faults.add({ path: '/sim/doudizhu/match', times: 1, refuse: { code: 500, message: '稍后再试' } })
  await table.play()
  expect(read().myHand.length).toBe(20)
  // The card has already reached the service, so this call must end with 19 cards and not with 18.
  // The choice is emptied because the match now has a later move.
  await table.play()
  expect([read().myHand.length, table.chosen.get().size]).toEqual([19, 0])
  await rest()

  // The limit of 60 rounds lets a game that gets stuck fail at the check below instead of running
  // forever.
  for (let round = 0; round < 60 && !isFinished(read()); round++) {
    const before = read()
    if (round % 5 === 0) lose('play')
    if (before.trickCards.length > 0) await table.pass()
    else {
      const [lowest = 0] = [...before.myHand].sort((one, other) => one - other)
      table.toggle(lowest)
      await table.play()
    }
    // One new move of the user is expected for each round. If it wins the game, the service adds a
    // second entry for the same seat, so 2 are expected.
    expect(
      read().actions.filter(({ seat, actionNo }) => seat === 'SEAT_USER' && actionNo > lastActionNo(before)),
    ).toHaveLength(1 + Number(isFinished(read()) && read().winnerSeat === 'SEAT_USER'))
    await rest()
  }
  expect(isFinished(read())).toBe(true)
  const { id } = read()
  const energy = () => kit.service.state.people.get('20001')?.purse.energy ?? 0
  const before = energy()
  // The answer is lost after the payment, so a repeat that paid again would cost 100 instead of
  // 50.
  lose('rematch')
  await table.rematch()
  expect([read().id === id, before - energy()]).toEqual([false, 50])
})

test('the user cannot repeat a move that may still arrive after a gateway has given up', async () => {
  const { table, read } = await openTable()
  // The bid takes effect late, so `bid` must not return before the match shows it.
  kit.service.faults.add({ path: '/sim/doudizhu/bid', times: 1, arrivesAfter: 2000 })
  await table.bid(true)
  expect(read().landlordSeat).toBe('SEAT_USER')
})

const card = (actionNo: number, seat: string, cards: number[], category = 'SINGLE') => ({
  actionNo,
  seat,
  actionType: 'PLAY',
  cards,
  category,
  content: '',
})
const MATCH = readLandlordMatch({
  id: 'l1',
  phase: 'FINISHED',
  landlordSeat: 'SEAT_ONE',
  winnerSeat: 'SEAT_TWO',
  bombCount: 2,
  trickCards: [1],
  trickSeat: 'SEAT_TWO',
  seats: [
    { seat: 'SEAT_ONE', cardCount: 3, landlord: true },
    { seat: 'SEAT_TWO', cardCount: 0 },
  ],
  actions: [
    card(1, 'SEAT_ONE', [4, 5, 6, 7], 'BOMB'),
    card(2, 'SEAT_TWO', [52, 53], 'ROCKET'),
    card(3, 'SEAT_TWO', [1]),
  ],
})

test('the card counts, bombs and the end of the game match the last move that was shown', () => {
  const at = (shownNo?: number) => {
    const { seats, bombCount, trick, hasEnded } = readShownTable(MATCH, shownNo)
    return [seats.map(({ cardCount }) => cardCount), bombCount, trick?.cards, hasEnded]
  }
  // The seats hold the final counts, and hidden plays are added back. After move 1 the second seat
  // has 0 + 2 + 1 = 3 cards, after move 2 it has 0 + 1 = 1. With nothing hidden, the bombs and the
  // trick come from the match itself.
  expect([at(1), at(2), at()]).toEqual([
    [[3, 3], 1, [4, 5, 6, 7], false],
    [[3, 1], 2, [52, 53], false],
    [[3, 0], 2, [1], true],
  ])
})

test('the bidding lasts until the landlord has been called, who then plays first', () => {
  const bid = { ...card(1, 'SEAT_ONE', []), actionType: 'BID' }
  const match = { phase: 'PLAYING', landlordSeat: 'SEAT_ONE', currentSeat: 'SEAT_USER' }
  const called = readLandlordMatch({ id: 'l2', ...match, actions: [bid, card(2, 'SEAT_ONE', [8])] })
  const at = (shownNo: number) => {
    const { isBidding, actingSeat } = readShownTable(called, shownNo)
    return [isBidding, actingSeat]
  }
  // While the bid is hidden, the table still shows the bidding, although the phase is already
  // PLAYING. The acting seat is that of the next hidden move, and only after the last one the
  // current seat of the match.
  expect([at(0), at(1), at(2)]).toEqual([
    [true, 'SEAT_ONE'],
    [false, 'SEAT_ONE'],
    [false, 'SEAT_USER'],
  ])
})

test('invalid cards are ignored, and the user wins together with the other farmer', () => {
  expect(readCardList([3, '7', null, -1, 'x', 54])).toEqual([3, 7])
  expect(hasUserWon(MATCH)).toBe(true)
  // With the user as the landlord, a win of SEAT_TWO is a defeat.
  expect(hasUserWon({ ...MATCH, landlordSeat: 'SEAT_USER' })).toBe(false)
  expect(hasUserWon({ ...MATCH, winnerSeat: undefined })).toBe(false)
})
