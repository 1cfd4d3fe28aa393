/*
 * Checks `playRound` and `settleGame` on a small game with one stat that is spent and one that is
 * collected.
 */
import { expect, test } from 'vitest'
import { playRound, type Round, settleGame } from './cardGames'

const stats = [
  { key: 'health', name: '体力', initial: 80, max: 100, fail_at_min: true },
  { key: 'tickets', name: '车票', initial: 0, max: 4 },
]
const game = {
  max_rounds: 12,
  endings: [
    { title: '天亮之前', condition: '车票达到 4', kind: 'GOOD' },
    { title: '终点站', condition: '车票不足', kind: 'NORMAL' },
  ],
}

// Health drops by 4 to 8 a round (80 / 13 = 6.15, times 0.7 to 1.3), so 10 rounds is the shortest
// game.
test('a stat that ends the game lasts about as many rounds as the game, and no stat exceeds its maximum', () => {
  let now: Round = { round: 0, stats: { health: 80, tickets: 0 }, statChanges: [] }
  while (now.round < 30 && now.stats.health) now = playRound(game, stats, now, `${now.round}`)
  expect(now.round).toBeGreaterThan(9)
  expect(now.round).toBeLessThan(18)
  expect(now.stats).toEqual({ health: 0, tickets: 4 })
})

// The third case has enough tickets, but empty health loses the game first.
test.each([
  [{ health: 20, tickets: 4 }, '天亮之前'],
  [{ health: 20, tickets: 3 }, '终点站'],
  [{ health: 0, tickets: 4 }, '终点站'],
])('a game with the stats %j ends with "%s"', (values, title) => {
  expect(settleGame(game, stats, values).title).toBe(title)
})
