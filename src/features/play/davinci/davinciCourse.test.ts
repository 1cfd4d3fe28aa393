/*
 * Checks which moves are told step by step, and on which board. Matches are built from short
 * action texts and read by the real reader, then planTelling decides where the telling starts and
 * tellMoves yields the steps. The table covers the plan alone; the last test walks through the
 * steps while a newer answer arrives.
 */
import { expect, test } from 'vitest'
import { planTelling } from './davinciCourse'
import { type DavinciMatch, readDavinciMatch } from './davinciMatch'
import { tellMoves } from './turnScript'

/**
 * Without a number, the tile stands for one of the agent's that the user can't see.
 */
const tile = (id: string, number?: number) => ({ id, number, color: 'WHITE' })

/** A match with these actions, such as "USER DRAW u3". */
const matchAfter = (...actions: string[]) =>
  readDavinciMatch({
    id: 'd1',
    status: 'ACTIVE',
    phase: 'USER_GUESS',
    currentTurn: 'USER',
    remainingDeckCount: 20,
    userHand: [tile('u1', 1), tile('u2', 4), tile('u3', 8)],
    agentHand: [tile('a1'), tile('a2')],
    actions: actions.map((action, at) => {
      // "SYSTEM START" has no third word, which leaves targetTileId undefined.
      const [actorType, actionType, targetTileId] = action.split(' ')
      // Ids count from 1, so in DEALT the draw is m2. The card ids expected in the last test, such
      // as "m2:draw", are built on this.
      return { id: `m${at + 1}`, actionNo: at + 1, actorType, actionType, targetTileId }
    }),
  })

const DEALT = ['SYSTEM START', 'USER DRAW u3']
const AGENT_FIRST = ['SYSTEM START', 'AGENT DRAW a2', 'AGENT STAND', 'USER DRAW u3']

test.each<[why: string, now: string[], before: string[] | undefined, isNew: boolean, telling: unknown[] | undefined]>([
  ['a new match starts with the deal', DEALT, undefined, true, [0, 'USER', 'USER_GUESS']],
  [
    'a new match starts with the deal even if the agent has played first',
    AGENT_FIRST,
    undefined,
    true,
    [0, 'AGENT', 'USER_GUESS'],
  ],
  ['a continued match is shown at once', DEALT, undefined, false, undefined],
  [
    'a match in which the user has already played is shown at once after a reload',
    [...DEALT, 'USER GUESS a1'],
    undefined,
    true,
    undefined,
  ],
  ['only new moves are shown step by step', [...DEALT, 'USER GUESS a1'], DEALT, false, [2, undefined, 'USER_GUESS']],
  [
    "the board shows the agent's turn during its moves",
    [...DEALT, 'AGENT GUESS u1'],
    DEALT,
    true,
    [2, undefined, 'AGENT_TURN'],
  ],
  ['a message without a move is not shown as a step', [...DEALT, 'AGENT DIALOGUE'], DEALT, false, undefined],
])('%s', (_why, now, before, isNew, telling) => {
  const found = planTelling(matchAfter(...now), before && matchAfter(...before), isNew)
  // An undefined plan passes through the && and is compared as it is. For the row with DEALT as
  // the earlier match, told is 2, because both of its actions have been shown.
  expect(found && [found.told, found.opener, found.board.phase]).toEqual(telling)
})

test('moves from a later answer are shown after the others, each on the board of its time', () => {
  let newest: DavinciMatch = matchAfter(...DEALT)
  const telling = planTelling(newest, undefined, true) ?? expect.unreachable()
  const told: unknown[] = []
  // The callback reads newest each time it is called. Passing the match itself would hide the
  // later answer from the loop.
  for (const { card, board, isForUser, sound } of tellMoves(telling, () => newest)) {
    told.push([card.id, board.userHand.length, sound?.[0]])
    // The newer answer arrives in the middle of the loop, and its extra action becomes m3.
    if (isForUser) newest = matchAfter(...DEALT, 'USER REVEAL u3')
  }
  // The hand in the data has three tiles from the start, but u3 is only drawn in m2. The board
  // therefore counts 2 until "m2:placed" and 3 from then on.
  expect(told).toEqual([
    ['opening:deal', 2, undefined],
    ['m2:draw', 2, 'card_slide'],
    ['m2:placed', 3, undefined],
    ['opening:ready', 3, undefined],
    ['m3:reveal', 3, 'card_reveal'],
  ])
})
