/*
 * Runs the match page's logic and the lobby against a test service with a simulated clock.
 * `openMatch` prepares a match in which it is the user's turn, and the tests then act through
 * `play` as the page would. Many of them add faults that lose, delay or refuse an answer, and
 * compare three things: the shown match, the questions asked and the energy spent. Together they
 * check that a repeated tap neither pays nor acts twice.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { newRequestId } from '@/core/api'
import { moveOnUntil, runFastClock, waitForAnswers, waitUntil } from '@/core/fastClock'
import { stateHolder } from '@/core/holders'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { devicePrefs } from '@/platform/prefs'
import { fetchGomokuHome, inviteGomokuAgent, resignGomokuMatch, undoGomokuMove } from './api'
import { createGomokuLobby } from './gomokuLobby'
import { cellAt, isUserTurn } from './gomokuMatch'
import { createGomokuPlay } from './gomokuPlay'

const AGENT = '10001'
/**
 * Vitest moves `vi.mock` above the imports, so the object that its factory uses must be hoisted,
 * too. Tests set `answer` to choose what the user replies.
 */
const questions = vi.hoisted(() => ({ asked: [] as string[], answer: true }))
vi.mock('../games/askInGame', () => ({
  askInGame: async ({ title }: { title: string }) => {
    questions.asked.push(title)
    return questions.answer
  },
}))

// the service's agent uses the fast clock, too
const kit = runTestService({ now: () => Date.now() })
runFastClock()
beforeEach(async () => {
  // The mock holds on to this object, so its fields are replaced and not the object itself.
  Object.assign(questions, { asked: [], answer: true })
  // Stored values would otherwise reach the next test.
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

/**
 * Reads the purse at each call, so a test can subtract a later value from an earlier one.
 */
const energy = () => kit.service.state.people.get('20001')?.purse.energy ?? 0

const silent = { isOn: stateHolder(true), toggle() {}, setWanted() {} }

/** A match that the agent has joined. */
async function openMatch() {
  const { id } = await inviteGomokuAgent(AGENT)
  // Gives the service's agent time to answer the invitation.
  vi.advanceTimersByTime(2000)
  const playStone = vi.fn()
  const music = { ...silent, setWanted: vi.fn() }
  const page = openTestPage()
  const play = createGomokuPlay(page, id, { playStone, music })
  await waitUntil(play.state, ({ value }) => value !== undefined && isUserTurn(value))
  const moveTo = async (row: number, column: number) => {
    play.pick(cellAt(row, column))
    await play.play()
  }
  // A function, because each accepted answer replaces the match.
  const read = () => play.state.get().value
  return { id, page, play, playStone, music, moveTo, read }
}
/**
 * `toEqual` ignores undefined fields, so a comparison with `{}` means that there is neither a
 * selection nor a hint.
 */
const chosenOn = ({ board }: Awaited<ReturnType<typeof openMatch>>['play']) => {
  const { cell, hint } = board.get()
  return { cell, hint }
}
const rested = (play: Awaited<ReturnType<typeof openMatch>>['play']) =>
  waitUntil(play.hiddenCell, (cell) => cell === undefined)

test("the agent's stone appears with a sound after a thinking time, in which the user can't play", async () => {
  const { play, playStone, moveTo, read } = await openMatch()
  await moveTo(7, 7)
  // The match already has 2 stones, but only the user's has made a sound.
  expect([read()?.moveCount, play.hiddenCell.get(), playStone.mock.calls.length]).toEqual([2, read()?.lastCell, 1])
  play.pick(cellAt(0, 0))
  expect(play.board.get().cell).toBeUndefined()
  await rested(play)
  expect(playStone).toHaveBeenCalledTimes(2)
})

test('an undo removes both stones without a sound, is free once, and then asks before it costs energy', async () => {
  const { play, playStone, moveTo, read } = await openMatch()
  const before = energy()
  await moveTo(7, 7)
  await play.undo()
  // The undo came during the thinking time, so the agent's stone never sounded and the count stays
  // at 1.
  expect([read()?.moveCount, play.hiddenCell.get(), playStone.mock.calls.length]).toEqual([0, undefined, 1])
  expect([questions.asked, energy()]).toEqual([[], before])
  // after an undo, the same cell is a new move
  await moveTo(7, 7)
  await rested(play)
  expect(read()?.moveCount).toBe(2)
  // The user now declines, so the second undo must change neither the board nor the energy.
  questions.answer = false
  await play.undo()
  expect([questions.asked, energy(), read()?.moveCount]).toEqual([['再悔一手？'], before, 2])
})

test('after a move with an unknown outcome, the next tap only shows the current board', async () => {
  const { moveTo, read, id } = await openMatch()
  const path = `/deziv/gomoku/matches/${id}`
  // The move arrives but its answer is lost, and the check of the match that follows is refused.
  // The page therefore can't know about the stone.
  kit.service.faults.add({ path: `${path}/moves`, times: 1, loseAnswer: true })
  kit.service.faults.add({ path, times: 1, refuse: { code: 500 } })
  await moveTo(7, 7)
  expect(read()?.moveCount).toBe(0)
  // the user believes that the first stone wasn't played, and tries another cell
  await moveTo(0, 0)
  // The 2 stones are the one at (7, 7) and the agent's reply. The tap on (0, 0) has played
  // nothing.
  expect([read()?.moveCount, read()?.board[cellAt(7, 7)]]).toEqual([2, read()?.userStone])
})

test('moves, hints and messages succeed even if their answers are lost, and are paid once', async () => {
  const { play, moveTo, read, id } = await openMatch()
  const lose = (path: string) =>
    kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}${path}`, times: 1, loseAnswer: true })
  lose('/moves')
  await moveTo(7, 7)
  expect(read()?.moveCount).toBe(2)
  await rested(play)
  const before = energy()
  // `before` is read once ahead of the loop, so the amounts add up: 0 after the free hint, 100
  // after the second.
  for (const [paid, count] of [
    [0, 1],
    [100, 2],
  ]) {
    lose('/hint')
    await play.askForHint()
    // A new hint also selects its cell, which is why `play()` can follow without a `pick`.
    expect([before - energy(), read()?.hintCount, chosenOn(play)]).toEqual([
      paid,
      count,
      { hint: play.board.get().cell, cell: expect.any(Number) },
    ])
    await play.play()
    await rested(play)
  }
  lose('/chat')
  const draft = play.talk.draftOf(id)
  draft.set('让让我？')
  expect(await play.talk.say()).toBe(true)
  // 100 for the second hint and 1 for the message make 101. A single user message shows that the
  // repeat wasn't stored as another one.
  expect([draft.get(), before - energy(), read()?.dialogues.filter(({ isAgents }) => !isAgents).length]).toEqual([
    '',
    101,
    1,
  ])
})

test('an undo, a hint or a message with an unknown outcome is not paid or sent a second time', async () => {
  const { play, moveTo, read, id } = await openMatch()
  // Loses the answer to the action and also refuses the next load of the match, so the outcome
  // stays unknown.
  const loseAll = (path: string) => {
    kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}${path}`, times: 1, loseAnswer: true })
    kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}`, times: 1, refuse: { code: 500 } })
  }
  for (const column of [7, 8]) {
    await moveTo(7, column)
    await rested(play)
  }
  const before = energy()
  loseAll('/undo')
  await play.undo()
  // The service has already taken back two stones, but the page still shows all 4.
  expect(read()?.moveCount).toBe(4)
  await play.undo()
  // 2 stones and not 0: the second tap has completed the first undo instead of starting another,
  // which would have asked for payment.
  expect([read()?.moveCount, questions.asked, before - energy()]).toEqual([2, [], 0])

  // two answers must get lost, because a hint is repeated automatically
  kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}/hint`, times: 1, loseAnswer: true })
  loseAll('/hint')
  await play.askForHint()
  expect(chosenOn(play)).toEqual({})
  await play.askForHint()
  // The second tap gets the hint that was already counted, so it is still the first and free one.
  expect([read()?.hintCount, questions.asked, before - energy()]).toEqual([1, [], 0])
  expect(play.board.get().hint).toBeDefined()

  loseAll('/chat')
  play.talk.draftOf(id).set('让让我？')
  // The text stays in the input, because the page can't tell whether it has arrived.
  expect([await play.talk.say(), play.talk.draftOf(id).get()]).toEqual([false, '让让我？'])
  await play.reload()
  // The reloaded match contains the message, so the draft is cleared.
  expect(play.talk.draftOf(id).get()).toBe('')
})

test('a hint can be shown again for free until the board changes, even after reopening the match', async () => {
  const { id, play, moveTo, read } = await openMatch()
  await moveTo(7, 7)
  await rested(play)
  await play.askForHint()
  const { hint } = play.board.get()
  play.pick(cellAt(0, 0))
  await play.askForHint()
  // Showing a known hint again leaves the user's own selection at (0, 0) alone.
  expect([chosenOn(play), play.knownHint.get()?.cell]).toEqual([{ hint, cell: cellAt(0, 0) }, hint])

  // A second `play` for the same match stands for leaving the page and opening it again.
  const again = createGomokuPlay(openTestPage(), id, { playStone() {}, music: silent })
  await waitUntil(again.state, ({ value }) => value !== undefined)
  await again.askForHint()
  expect([again.board.get().hint, read()?.hintCount, questions.asked]).toEqual([hint, 1, []])

  const before = energy()
  again.pick(cellAt(0, 0))
  await again.play()
  await rested(again)
  // The new stones make the old hint useless. The next one is the second in this match, so it asks
  // first and costs 100.
  expect(again.knownHint.get()).toBeUndefined()
  await again.askForHint()
  expect([questions.asked, before - energy()]).toEqual([['再要一个提示？'], 100])
})

test('a paid hint whose answer is lost is shown at the next tap, and paid once', async () => {
  const { id, play, moveTo, read } = await openMatch()
  // Uses up the free hint. The move after it changes the board, so the next request is a paid one.
  await play.askForHint()
  await moveTo(7, 7)
  await rested(play)
  const before = energy()
  // the answer to the automatic repeat gets lost, too
  kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}/hint`, times: 2, loseAnswer: true })
  await play.askForHint()
  // The page knows from the match that a second hint was counted and paid, but not which cell it
  // names.
  expect([play.board.get().hint, read()?.hintCount, before - energy()]).toEqual([undefined, 2, 100])
  await play.askForHint()
  // The title appears once in the list: the second tap fetches the paid hint without another
  // question.
  expect([play.board.get().hint, questions.asked, before - energy()]).toEqual([
    expect.any(Number),
    ['再要一个提示？'],
    100,
  ])
})

test('an undo or a hint that reaches the service after a second tap is carried out once, and stays free', async () => {
  const { play, moveTo, read, id } = await openMatch()
  for (const column of [7, 8]) {
    await moveTo(7, column)
    await rested(play)
  }
  const before = energy()
  // Should the second tap be taken for a new, paid action, the question would be declined and show
  // up as a missing result.
  questions.answer = false
  for (const [path, ask] of [
    ['undo', play.undo],
    ['hint', play.askForHint],
  ] as const) {
    // The request reaches the service only after 5 seconds, which is after both taps.
    kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}/${path}`, times: 1, arrivesAfter: 5000 })
    await ask()
    await ask()
    vi.advanceTimersByTime(5000)
    await play.reload()
  }
  // Of 4 stones, one undo leaves 2. Both counters stand at 1 although each action was tapped
  // twice.
  expect([read()?.moveCount, read()?.undoCount, read()?.hintCount, before - energy()]).toEqual([2, 1, 1, 0])
})

test('an undo that a gateway has given up takes back nothing that the user has played since', async () => {
  const { play, moveTo, read, id } = await openMatch()
  await moveTo(7, 7)
  await rested(play)
  kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}/undo`, times: 1, arrivesAfter: 5000 })
  await play.undo()
  await moveTo(3, 3)
  vi.advanceTimersByTime(5000)
  await play.reload()
  // What remains is the stone at (3, 3) and the agent's reply. The late undo must not remove this
  // newer pair.
  expect([read()?.moveCount, read()?.board[cellAt(3, 3)]]).toEqual([2, read()?.userStone])
})

test("the user can play while a message is being sent, and its late answer doesn't undo the move", async () => {
  const { play, moveTo, read, id } = await openMatch()
  kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}/chat`, times: 1, delay: 3000 })
  play.talk.draftOf(id).set('你走得好快')
  const saying = play.talk.say()
  await waitForAnswers()
  await moveTo(7, 7)
  // The move is complete while the message is still on its way.
  expect([play.talk.isSending.get(), read()?.moveCount]).toEqual([true, 2])
  await moveOnUntil(() => !play.talk.isSending.get())
  expect([await saying, read()?.moveCount]).toEqual([true, 2])
})

test('a refused move shows that the match has ended elsewhere', async () => {
  const { play, moveTo, read, id } = await openMatch()
  // Resigns directly at the service, so the page still believes that the match is active.
  await resignGomokuMatch(id)
  play.talk.draftOf(id).set('在吗')
  await moveTo(7, 7)
  await waitUntil(play.isOver, Boolean)
  // The end of the match also clears the unsent draft.
  expect([read()?.status, play.talk.draftOf(id).get()]).toEqual(['USER_RESIGNED', ''])
})

test("a refused move doesn't change the board, and a refused message returns to the input", async () => {
  const { play, playStone, moveTo, read, id } = await openMatch()
  // The two refusals are used up by the move and the message below, so the last move succeeds.
  kit.service.faults.add({
    path: `/deziv/gomoku/matches/${id}/*`,
    times: 2,
    refuse: { code: 409, message: '还没有轮到你' },
  })
  await moveTo(7, 7)
  expect([read()?.moveCount, chosenOn(play)]).toEqual([0, {}])
  play.talk.draftOf(id).set('在吗')
  const saying = play.talk.say()
  play.talk.draftOf(id).set('你')
  // What was typed during sending is kept. The refused text is put before it on a line of its own.
  expect([await saying, play.talk.draftOf(id).get()]).toEqual([false, '在吗\n你'])
  await moveTo(7, 7)
  await rested(play)
  // The refused move made a sound as well: 1 for it, 1 for the repeated move and 1 for the agent's
  // stone.
  expect([read()?.moveCount, playStone.mock.calls.length]).toEqual([2, 3])
})

test("the match is checked for the agent's answer to a message until it is there", async () => {
  const { play, id } = await openMatch()
  play.talk.draftOf(id).set('你走得好快')
  await play.talk.say()
  expect(play.speech.get()?.line.content).toBe('你走得好快')
  // Waits for the first speech of the agent, skipping the user's own line. If the page stopped
  // checking the match, this promise would never resolve.
  const { line } = (await new Promise((done) => {
    const stop = play.speech.watch((speech) => {
      if (!speech?.line.isAgents) return
      stop()
      done(speech)
    })
  })) as { line: { content: string } }
  expect(line.content).not.toBe('')
})

test('after giving up, the user can start a new match on the same page', async () => {
  const { play, music, moveTo, read, id } = await openMatch()
  await play.resign()
  expect([questions.asked, read()?.status, play.isOver.get()]).toEqual([['结束这局棋？'], 'USER_RESIGNED', true])
  expect(music.setWanted).toHaveBeenLastCalledWith(false)
  kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}/rematch`, times: 1, loseAnswer: true })
  await play.playAgain()
  // the user is white now, so the agent has made the first move
  expect([read()?.id === id, read()?.userStone, read()?.moveCount, play.isOver.get()]).toEqual([false, 2, 1, false])
  // The lost answer has not led to a second rematch.
  expect((await fetchGomokuHome()).openMatches).toHaveLength(1)
  // the agent's first stone can't be taken back, so the user isn't asked to pay for that
  await moveTo(0, 0)
  await play.undo()
  await play.undo()
  // The first undo goes from 3 stones back to 1. The second finds no stone of the user and does
  // nothing, so `undoCount` stays at 1.
  expect([questions.asked, read()?.moveCount, read()?.undoCount]).toEqual([['结束这局棋？'], 1, 1])
})

test('an answer that is older than the shown match is ignored', async () => {
  const { play, moveTo, read, id } = await openMatch()
  await moveTo(7, 7)
  await rested(play)
  // Slows down the reload, so its answer comes in after that of the undo.
  kit.service.faults.add({ path: `/deziv/gomoku/matches/${id}`, times: 1, delay: 3000 })
  const late = play.reload()
  await waitForAnswers()
  await play.undo()
  await moveOnUntil(() => read()?.moveCount === 0)
  await late
  expect(read()?.moveCount).toBe(0)
  // The service has no stone left to take back either, so the undo was real and not just shown.
  await expect(undoGomokuMove(id, newRequestId())).rejects.toThrow('还没有可以悔的棋')
})

test('tapping two friends at once starts one match, and tapping a friend again continues it', async () => {
  const show = vi.fn(async (_id: string) => {})
  const lobby = createGomokuLobby(openTestPage(), show)
  await waitUntil(lobby.home.state, ({ loaded }) => loaded)
  const [first, second] = lobby.home.state.get().value?.friends ?? []
  kit.service.faults.add({ path: '/deziv/gomoku/matches', times: 1, loseAnswer: true })
  // `play` sets `invited` before its first await, so the second call finds it set and returns at
  // once.
  await Promise.all([lobby.play(first?.agentId ?? ''), lobby.play(second?.agentId ?? '')])
  expect(show).toHaveBeenCalledTimes(1)
  await lobby.play(first?.agentId ?? '')
  // Both calls got the same match id, although the first invitation's answer was lost.
  expect(show.mock.calls[1]).toEqual(show.mock.calls[0])
  expect(lobby.home.state.get().value?.openMatches).toHaveLength(1)
})
