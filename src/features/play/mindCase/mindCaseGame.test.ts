/*
 * Plays whole games through `createMindCaseGame` against the test service, with requests that are
 * refused, cut off or whose answers get lost. `openGame` starts a game and returns it with helpers
 * that read its state, wait for a phase and add faults; `speak` brings it to the agents' turn.
 * From there the agents' statements are requested by the game itself as the fast clock runs, so
 * the tests wait for a phase instead of requesting them. Faults have to be added before the step
 * that they are meant to hit.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { breakConnection, moveOnUntil, runFastClock, waitForAnswers, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { startMindCase } from './api'
import { questionPlace } from './caseWords'
import { countStatements, isCaseOver, type MindCaseSession } from './mindCase'
import { createMindCaseGame } from './mindCaseGame'

// the service's agents use the fast clock, too
const kit = runTestService({ now: () => Date.now() })
runFastClock()

const FRIENDS = ['10001', '10002', '10003']
/**
 * Shared by all tests of the file, so that each game is started with a request id of its own.
 */
let starts = 0
beforeEach(() => {
  for (const agentId of FRIENDS) kit.service.state.phone.befriend('20001', agentId)
})

async function openGame() {
  const { id } = await startMindCase(FRIENDS, { requestId: `start ${++starts}`, maxAcceptedCost: 100 })
  const showEnd = vi.fn(async (_session: MindCaseSession, _byVote: boolean) => {})
  const game = createMindCaseGame(openTestPage(), { sessionId: id, sounds: { play: vi.fn() }, showEnd })
  // Reads the latest state at each call. A session that was read earlier doesn't change, so call
  // this again after each step.
  const read = () => {
    const { value } = game.state.get()
    if (!value) throw new Error('no session')
    return value
  }
  // Waits for the end of the running move as well as for the phase, because an action of the user
  // does nothing while another move is running.
  const reach = (phase: string) => waitUntil(game.state, ({ value, busy }) => value?.phase === phase && !busy)
  await reach('MEMORY')
  // The service handles the request, but its answer doesn't reach the app. The game then has to
  // find out by itself that the step was done.
  const lose = (path: string, times = 1) =>
    kit.service.faults.add({ path: `/deziv/undercover/sessions/${id}/${path}`, times, loseAnswer: true })
  return { id, game, read, reach, lose, showEnd }
}

/**
 * The memory has to be sealed first, as the game only takes the user's statement after that.
 */
async function speak({ game }: Awaited<ReturnType<typeof openGame>>) {
  await game.sealMemory()
  game.statement.set('我记得那天没有下雨')
  await game.submitStatement()
}

test('a whole game with lost answers: nothing is sent twice, and the votes are revealed once', async () => {
  const table = await openGame()
  const { id, game, read, reach, lose, showEnd } = table
  lose('statements')
  // Added before `speak`, because the first request for an agent's statement follows without any
  // further call.
  lose('statements/next')
  await speak(table)
  expect([game.statement.get(), read().phase]).toEqual(['', 'STATEMENT_AGENTS'])
  await reach('INTERROGATION')
  const said = read().actions.filter(({ actionType }) => actionType.endsWith('_STATEMENT'))
  // Four statements are one by the user and three by the agents. `countStatements` counts each
  // agent once, so a statement that was sent twice would show in the first number only.
  expect([said.length, countStatements(read())]).toEqual([4, 3])
  const target = read().participants[1]?.id ?? ''
  lose('insight')
  await game.hearEcho(target)
  await game.ask(target, '你当时在哪里？', false)
  await game.ask(target, '谁能证明？', false)
  await game.ask(target, '我相信你。', true)
  // The two public questions count, the secret one doesn't.
  expect([read().phase, read().isEchoUsed, read().questionCount]).toEqual(['FINAL_VOTE', true, 2])
  // A refused vote must uncover the votes again: they are sealed when the user votes, and opened
  // when the answer brings no end.
  kit.service.faults.add({ path: `/deziv/undercover/sessions/${id}/votes`, times: 1, refuse: { code: 500 } })
  await game.vote(target)
  expect(game.isSealing.get()).toBe(false)
  lose('votes')
  let closeReveal = () => {}
  // Keeps the result open until `closeReveal` is called. The usual mock resolves at once, and the
  // reveal would be over before the next check.
  showEnd.mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        closeReveal = resolve
      }),
  )
  await game.vote(target)
  // The result appears after a short delay, so the end of `vote` is too early to look for it.
  await moveOnUntil(() => showEnd.mock.calls.length > 0)
  // the page shows all votes at once, so it stays covered until they have been shown one by one
  expect(game.isSealing.get()).toBe(true)
  closeReveal()
  await waitUntil(game.isSealing, (isSealing) => !isSealing)
  // Loading the finished game again and letting time pass must not show the result a second time.
  await game.reload()
  vi.advanceTimersByTime(5000)
  expect(showEnd.mock.calls.map(([session, byVote]) => [isCaseOver(session), byVote])).toEqual([[true, true]])
})

test('when the agents stop speaking, the game waits until the user continues it', async () => {
  const table = await openGame()
  const { game, reach } = table
  kit.service.faults.add({
    path: `/deziv/undercover/sessions/${table.id}/statements/next`,
    times: 1,
    refuse: { code: 500, message: '稍后再试' },
  })
  await speak(table)
  await waitUntil(game.isSilent, Boolean)
  const before = countStatements(table.read())
  // Longer than eleven pauses of 900 ms, so a request that the game made on its own would have
  // happened by now.
  vi.advanceTimersByTime(10_000)
  await waitForAnswers()
  expect(countStatements(table.read())).toBe(before)
  game.continueStatements()
  await reach('INTERROGATION')
  expect(game.isSilent.get()).toBe(false)
})

test('the text of a question is kept until the service has received it', async () => {
  const table = await openGame()
  const { id, game, read, reach, lose } = table
  await speak(table)
  await reach('INTERROGATION')
  const place = questionPlace(id, false)
  const target = read().participants[2]?.id ?? ''
  // `ask` doesn't store the text, it only drops it on arrival. The test has to store it first.
  unsavedTexts.keep(place, '你在说谎吗？')
  breakConnection('/interrogations')
  await game.ask(target, '你在说谎吗？', false)
  expect([unsavedTexts.read(place), read().questionCount]).toEqual(['你在说谎吗？', 0])
  await game.ask(target, '你在说谎吗？', false)
  expect([unsavedTexts.read(place), read().questionCount]).toEqual([undefined, 1])

  // the answer gets lost, but a later load shows that the question has arrived
  unsavedTexts.keep(place, '谁能证明？')
  lose('interrogations')
  // Without this second fault, the load after the lost answer could already show that the question
  // has arrived.
  kit.service.faults.add({ path: `/deziv/undercover/sessions/${id}`, times: 1, refuse: { code: 500 } })
  await game.ask(target, '谁能证明？', false)
  expect(unsavedTexts.read(place)).toBe('谁能证明？')
  // The reload brings the question as a new action, and its content matches the kept text, which
  // is then dropped.
  await game.reload()
  expect([unsavedTexts.read(place), read().questionCount]).toEqual([undefined, 2])
})

test('giving up ends the game without showing a result, even if the answer is lost', async () => {
  const { game, lose, showEnd } = await openGame()
  lose('abandon')
  await game.abandon()
  await game.reload()
  // Far more than the delay of 320 ms before a result, so a result that was planned by mistake
  // would be shown by now.
  vi.advanceTimersByTime(5000)
  expect([game.state.get().value?.status, showEnd.mock.calls.length]).toEqual(['ABANDONED', 0])
})
