import { expect, test, vi } from 'vitest'
import { ApiException, RequestFailure } from '@/core/api'
import { openTestPage } from '@/core/testPage'
import { followRecord } from '@/shared/followRecord'
import { createGameMoves } from './gameMoves'

interface Game {
  readonly id: string
  readonly moves: number
}

/** A service that counts moves, and carries out each request only once. */
async function openGame() {
  const page = openTestPage()
  const done = new Map<string, Game>()
  let now: Game = { id: 'g1', moves: 0 }
  const load = vi.fn(async () => now)
  const told: string[] = []
  const game = followRecord<Game>(page, { load, nextLook: () => undefined })
  const open = () =>
    createGameMoves(game, {
      stampOf: (one) => String(one.moves),
      tellProblem: (_error, fallback) => told.push(fallback),
    })
  const moves = open()
  const serve = (id: string) => {
    now = done.get(id) ?? { ...now, moves: now.moves + 1 }
    done.set(id, now)
    return now
  }
  const send = vi.fn(async (id: string) => serve(id))
  await game.refresh()
  const play = async () => {
    const before = await moves.readGame(() => true)
    return before && moves.move(before, { name: 'play', failure: '没有落下', send })
  }
  const lose = () =>
    send.mockImplementationOnce(async (id) => {
      serve(id)
      throw new RequestFailure('connection')
    })
  const goOffline = () => load.mockRejectedValueOnce(new RequestFailure('connection'))
  return { page, game, moves, open, play, send, lose, goOffline, told, read: () => game.state.get().value?.moves }
}

test('a move whose answer is lost is found in the game, and no error is shown', async () => {
  const { play, lose, told, read } = await openGame()
  lose()
  expect([(await play())?.moves, read(), told]).toEqual([1, 1, []])
})

test('after a move with an unknown outcome, the game is reloaded before another move is sent', async () => {
  const { play, send, lose, goOffline, told, read } = await openGame()
  lose()
  goOffline()
  await play()
  expect([read(), told]).toEqual([0, ['没有落下']])
  goOffline()
  await play()
  expect([told.length, send.mock.calls.length]).toEqual([2, 1])
  // the first move has arrived, so the user sees that before another one is sent
  expect([await play(), read(), send.mock.calls.length]).toEqual([undefined, 1, 1])
  expect((await play())?.moves).toBe(2)
})

test('an undelivered move is sent again with the same id, and a refused one with a new id', async () => {
  const { moves, play, send, game } = await openGame()
  const before = game.state.get().value ?? expect.unreachable()
  send.mockRejectedValueOnce(new RequestFailure('connection'))
  await play()
  expect(await moves.isUnanswered(before, 'play')).toBe(true)
  await play()
  expect(await moves.isUnanswered(before, 'play')).toBe(false)
  send.mockRejectedValueOnce(new ApiException('还没有轮到你', 409))
  const refused = game.state.get().value ?? expect.unreachable()
  await play()
  // the next try may cost something, so the user must be asked again
  expect(await moves.isUnanswered(refused, 'play')).toBe(false)
  await play()
  const [first, second, third, fourth] = send.mock.calls.map(([id]) => id)
  expect([first === second, second === third, third === fourth]).toEqual([true, false, false])
})

test('a move without an answer is still known when the user has left the game and returned', async () => {
  const { open, play, send, game } = await openGame()
  const before = game.state.get().value ?? expect.unreachable()
  send.mockRejectedValueOnce(new RequestFailure('connection'))
  await play()
  const again = open()
  expect(await again.isUnanswered(before, 'play')).toBe(true)
  await again.move(before, { name: 'play', failure: '没有落下', send })
  const [first, second] = send.mock.calls.map(([id]) => id)
  expect(second).toBe(first)
})

test('a move reports its arrival even if the user has left, but not if it was refused', async () => {
  const { page, moves, send, game } = await openGame()
  const before = game.state.get().value ?? expect.unreachable()
  const onArrival = vi.fn()
  const say = () => moves.move(before, { name: 'say', failure: '没有说出', send, onArrival })
  send.mockRejectedValueOnce(new ApiException('太长了', 400))
  await say()
  expect(onArrival).not.toHaveBeenCalled()
  const saying = say()
  page.close()
  expect([await saying, onArrival.mock.calls.length]).toEqual([undefined, 1])
})
