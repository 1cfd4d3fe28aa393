/*
 * Plays whole games against the test service under a simulated clock. Each test opens its own
 * session through `openGame`, drives it with the game's own actions and reads the outcome from the
 * session, the input, `unsavedTexts` or the `showResult` spy. Two kinds of trouble are staged:
 * `lose` drops one answer of the service, while `breakConnection` keeps a request from being
 * delivered. The service kit and the start counter are shared by the tests.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { breakConnection, runFastClock, waitForAnswers, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { startTurtleSoup } from './api'
import { hasPendingTurn, isSessionActive, type TurtleSoupSession } from './turtleSoup'
import { createTurtleSoupGame, truthPlace } from './turtleSoupGame'

// the service's host uses the fast clock, too
const kit = runTestService({ now: () => Date.now() })
// The kit's `now` looks up `Date.now` at each call, so it also follows a clock that is installed
// after the kit was made.
runFastClock()

/**
 * Gives each opened game a `requestId` of its own: `soup 1`, then `soup 2`.
 */
let starts = 0
beforeEach(() => void kit.service.state.phone.befriend('20001', '10001'))

/**
 * Returns once the first session has loaded, since `read` throws before that. Without `playIntro`,
 * questions can be asked at once.
 */
async function openGame(playIntro = false) {
  const { id } = await startTurtleSoup('10001', 'last-ferry', { requestId: `soup ${++starts}`, maxAcceptedCost: 100 })
  const showResult = vi.fn<(session: TurtleSoupSession) => void>()
  const game = createTurtleSoupGame(openTestPage(), { sessionId: id, playIntro, sounds: { play: vi.fn() }, showResult })
  const read = () => {
    const { value } = game.state.get()
    if (!value) throw new Error('no session')
    return value
  }
  await waitUntil(game.state, ({ value }) => value !== undefined)
  const path = (action: string) => `/deziv/turtle-soup/sessions/${id}/${action}`
  const lose = (action: string) => kit.service.faults.add({ path: path(action), times: 1, loseAnswer: true })
  const ask = (text: string) => {
    game.question.set(text)
    return game.ask()
  }
  return { id, game, read, lose, ask, showResult }
}

test('questions can be asked only after the introduction, and the answer appears by itself', async () => {
  const { game, read, ask } = await openGame(true)
  await ask('他在等人吗？')
  // `ask` stops at the introduction check before it clears the input, so the same text can be sent
  // below without typing it again.
  expect([read().questionCount, game.question.get()]).toEqual([0, '他在等人吗？'])
  await waitUntil(game.isIntroDone, Boolean)
  // Not awaited yet, because `asked` is only set while the question is on its way.
  const asking = game.ask()
  await waitUntil(game.asked, Boolean)
  // the question counts as soon as it is visible
  expect([read().questionCount, game.questionCount.get()]).toEqual([0, 1])
  await asking
  expect([game.questionCount.get(), hasPendingTurn(read()), game.question.get()]).toEqual([1, true, ''])
  // No action is needed here: the game looks again every 2000 ms while a turn is pending.
  await waitUntil(game.state, ({ value }) => value !== undefined && !hasPendingTurn(value))
  expect(read().turns[0]?.verdict).toBe('YES')
})

test('a question whose answer is lost is asked once, and an undelivered one returns to the input', async () => {
  const { game, read, lose, ask } = await openGame()
  lose('questions')
  lose('hints')
  await ask('他怕水吗？')
  await waitUntil(game.state, ({ value }) => value !== undefined && !hasPendingTurn(value))
  await game.takeHint()
  expect([read().questionCount, read().hintCount, game.question.get()]).toEqual([1, 1, ''])
  breakConnection('/questions')
  await ask('船票是送人的吗？')
  expect([read().questionCount, game.question.get(), game.asked.get()]).toEqual([1, '船票是送人的吗？', undefined])
  breakConnection('/questions')
  const asking = game.ask()
  await waitUntil(game.asked, Boolean)
  // the user types the next question before the first one has failed
  game.question.set('他在等人吗？')
  await asking
  expect(game.question.get()).toBe('船票是送人的吗？\n他在等人吗？')
  // One code point above the limit of 120, so it is refused before anything is sent.
  await ask('问'.repeat(121))
  expect(read().questionCount).toBe(1)
})

test('the typed solution is kept until the service has received it, and the result is shown once', async () => {
  const { id, game, read, lose, showResult } = await openGame()
  const truth = '他的女儿出事了，他每晚还在等她'
  // Done here in place of the sheet: `solve` doesn't keep the text, it only drops it on arrival.
  unsavedTexts.keep(truthPlace(id), truth)
  breakConnection('/solutions')
  await game.solve(async () => truth)
  expect([unsavedTexts.read(truthPlace(id)), isSessionActive(read())]).toEqual([truth, true])
  lose('solutions')
  await game.solve(async () => truth)
  expect([unsavedTexts.read(truthPlace(id)), read().status, read().truthText !== undefined]).toEqual([
    undefined,
    'SOLVED',
    true,
  ])
  // This answer finds the session ended both before and now, which is no news, so the result must
  // not be shown again.
  await game.reload()
  vi.advanceTimersByTime(5000)
  await waitForAnswers()
  expect(showResult.mock.calls.map(([session]) => session.status)).toEqual(['SOLVED'])
})

test('the solution is shown when the user gives up', async () => {
  const { game, lose, showResult } = await openGame()
  lose('abandon')
  await game.giveUp()
  vi.advanceTimersByTime(1000)
  expect(showResult.mock.calls.map(([session]) => [session.status, session.truthText !== undefined])).toEqual([
    ['ABANDONED', true],
  ])
})
