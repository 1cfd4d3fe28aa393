/*
 * Runs whole matches against a test service and a fast clock, and checks what the user sees on the
 * way. Each test starts a match through the API, opens it with openPlay and then acts through the
 * play's own methods, as the page would. The steps shown are recorded while they pass, so a test
 * can compare their order afterwards. Waiting means moving the clock on until a holder has the
 * expected value.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { shuffleTiles } from '#service/shared/play/davinciTable'
import { moveOnUntil, runFastClock, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { fetchDavinciMatch, resignDavinciMatch, startDavinciMatch } from './api'
import { findClosingLine } from './davinciMatch'
import { createDavinciPlay, type DavinciInputs } from './davinciPlay'

// resign() waits for this question, so the answer true lets it go on without a dialog.
vi.mock('../games/askInGame', () => ({ askInGame: async () => true }))

// the service's agent uses the fast clock, too
const kit = runTestService({ now: () => Date.now() })
runFastClock()

/**
 * Numbers the request ids within a test, so that a second start is a new request ("start 2") and
 * not a repetition of the first.
 */
let starts = 0
beforeEach(() => {
  starts = 0
})
const start = () => startDavinciMatch('10001', { requestId: `start ${++starts}`, maxAcceptedCost: 60 })

/**
 * Opens a match and watches its stage from the beginning. `told` collects the names of the steps,
 * and `misplaced` the headlines whose position doesn't fit the board shown with them.
 */
function openPlay(id: string, playOpening = false) {
  const showResult = vi.fn<DavinciInputs['showResult']>()
  const play = createDavinciPlay(openTestPage(), { matchId: id, playOpening, sounds: { play: vi.fn() }, showResult })
  const told: string[] = []
  const misplaced: string[] = []
  play.stage.watch((stage) => {
    if (!stage) return
    // Keeps only what follows the last colon or dash of the card's id, which is the name of the
    // step.
    told.push(stage.card.id.replace(/^.*[:-]/, ''))
    // positions in the text must fit the visible board
    const { headline } = stage.card
    const said = /第 (\d+) /.exec(headline)?.[1]
    const { userHand, agentHand } = stage.board
    // The hand without the tile gives -1, so the larger value is the index in the other hand.
    // Index 2 must be called position 3 in the headline.
    const place = Math.max(...[userHand, agentHand].map((hand) => hand.findIndex(({ id }) => id === stage.focusId)))
    if (said && Number(said) !== place + 1) misplaced.push(headline)
  })
  // Throws before the first answer has arrived, so tests wait for the state or the stage first.
  const read = () => {
    const { value } = play.state.get()
    if (!value) throw new Error('no match')
    return value
  }
  return { play, told, misplaced, showResult, read }
}

/** Finds a right or wrong guess for the agent's last hidden tile, whose position changes when the agent draws. */
async function findAnswer(id: string, isRight: boolean) {
  const { agentHand } = await fetchDavinciMatch(id)
  const tile = agentHand.findLast(({ isRevealed }) => !isRevealed)
  if (!tile) throw new Error('no hidden tile')
  // The id holds a seed and a place after its first character: "x7-3" would give 7 and 3.
  // Shuffling with the same seed again tells the number that the agent's hidden tile doesn't show.
  const [seed = 0, place = 0] = tile.id.slice(1).split('-').map(Number)
  const number = shuffleTiles(seed)[place]?.number ?? 0
  // The wrong number is the next one, and the remainder keeps it below 12: 4 becomes 5, and 11
  // becomes 0.
  return { tileId: tile.id, number: isRight ? number : (number + 1) % 12 }
}

test('a new match starts with the deal, and the user can guess only after confirming it', async () => {
  const { id } = await start()
  const { play, told, read } = openPlay(id, true)
  await waitUntil(play.stage, (stage) => stage?.isForUser === true)
  expect(told).toEqual(['deal', 'draw', 'placed', 'ready'])
  expect(play.stage.get()?.board).toEqual(read())
  // The last card of the deal still waits for the user here, so guess() sends nothing and the
  // phase stays the same. The choice is kept for the second try after begin().
  play.choice.set(await findAnswer(id, true))
  await play.guess()
  expect(read().phase).toBe('USER_GUESS')
  play.begin()
  expect(play.isResting.get()).toBe(true)
  await play.guess()
  expect([read().phase, read().agentHand.filter(({ isRevealed }) => isRevealed).length]).toEqual(['USER_DECIDE', 1])
  await waitUntil(play.isResting, Boolean)
  // The answer gets lost on purpose. The play must find the user's STAND in the log to know that
  // the move has been made.
  kit.service.faults.add({ path: `/deziv/davinci/matches/${id}/stand`, times: 1, loseAnswer: true })
  await play.stand()
  // the user's new tile stays hidden, and the agent has played
  await waitUntil(play.isResting, Boolean)
  expect([read().roundNo, told.filter((card) => card === 'stand').length > 0]).toEqual([2, true])
})

test("a wrong guess whose answer is lost is shown once, followed by the agent's moves", async () => {
  const { id } = await start()
  const { play, told, misplaced, read } = openPlay(id)
  await waitUntil(play.state, ({ value }) => value !== undefined)
  const before = read()
  play.choice.set(await findAnswer(id, false))
  kit.service.faults.add({ path: `/deziv/davinci/matches/${id}/guesses`, times: 1, loseAnswer: true })
  await play.guess()
  // the visible board hasn't changed yet
  expect(play.stage.get()?.board.userHand.filter(({ isRevealed }) => isRevealed)).toEqual([])
  await waitUntil(play.isResting, Boolean)
  // The first four steps are the user's guess, with the user's new tile revealed as the penalty.
  // The agent's turn follows from "observe" on.
  expect(told.slice(0, 8)).toEqual(['target', 'guess', 'result', 'reveal', 'observe', 'placed', 'target', 'guess'])
  expect([read().roundNo, before.roundNo, misplaced]).toEqual([2, 1, []])
  expect(
    read().actions.filter(({ actionType, actorType }) => actionType === 'GUESS' && actorType === 'USER'),
  ).toHaveLength(1)
})

test("the result is shown once, after the agent's closing message", async () => {
  const { id } = await start()
  const { play, read, showResult } = openPlay(id)
  await waitUntil(play.state, ({ value }) => value !== undefined)
  await play.resign()
  expect(showResult).not.toHaveBeenCalled()
  await moveOnUntil(() => showResult.mock.calls.length > 0)
  const shown = showResult.mock.calls[0]?.[0].get().value
  expect([shown?.status, shown && findClosingLine(shown)]).toEqual(['USER_RESIGNED', play.line.get()])
  await play.reload()
  // Gives a late look at the service or a timer the chance to open the result again, which must
  // not happen.
  vi.advanceTimersByTime(20_000)
  expect([showResult.mock.calls.length, read().status]).toEqual([1, 'USER_RESIGNED'])
})

test("the result is not shown again if the user opens it before the agent's closing message", async () => {
  const { id } = await start()
  const { play, read, showResult } = openPlay(id)
  await waitUntil(play.state, ({ value }) => value !== undefined)
  await play.resign()
  await waitUntil(play.isResting, Boolean)
  // The board is at rest, but the closing message is still missing, so the result hasn't opened by
  // itself.
  expect([findClosingLine(read()), showResult.mock.calls.length]).toEqual([undefined, 0])
  play.showResult()
  await waitUntil(play.line, Boolean)
  vi.advanceTimersByTime(20_000)
  expect(showResult).toHaveBeenCalledTimes(1)
})

test('if the agent plays first, the dealt table is shown before its moves, but not after a reload', async () => {
  // Leaves a finished match behind, after which the agent opens the next one.
  await resignDavinciMatch((await start()).id, 'resign')
  const { id } = await start()
  const { play, told, read } = openPlay(id, true)
  await waitUntil(play.stage, Boolean)
  const dealt = play.stage.get()?.board
  // The first answer already contains the agent's moves, and this board is the one with them taken
  // back: 4 + 4 + 16 = 24 tiles.
  expect([dealt?.userHand.length, dealt?.agentHand.length, dealt?.deckCount, dealt?.roundNo]).toEqual([4, 4, 16, 1])
  expect(dealt?.userHand.every(({ isRevealed, number }) => !isRevealed && number !== undefined)).toBe(true)
  await waitUntil(play.stage, (stage) => stage?.isForUser === true)
  expect([told[1], told.at(-1), read().currentTurn]).toEqual(['observe', 'ready', 'USER'])

  // after a reload in the middle of the match
  play.begin()
  play.choice.set(await findAnswer(id, true))
  // This guess is in the log when the match is opened again. It no longer counts as new then,
  // although playOpening is true.
  await play.guess()
  const reopened = openPlay(id, true)
  await waitUntil(reopened.play.state, ({ value }) => value !== undefined)
  expect([reopened.told, reopened.play.isResting.get()]).toEqual([[], true])
})
