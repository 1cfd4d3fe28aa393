/*
 * Checks the rules of `advance` without a service, a page or a clock. Each row is a list of news
 * that is applied from `START`, and the test compares the state after it and the deeds of its last
 * step. The first table covers when the next statement is requested, the second one how votes and
 * result are shown. The small builders at the top make the news from a phase and a number of
 * statements, since the rules depend on little else.
 */
import { expect, test } from 'vitest'
import { readMindCase } from './mindCase'
import { advance, type Course, findNextDeed, isEndToTell, type News, START } from './mindCaseCourse'

/** A game in which this number of agents has spoken. */
const stand = (phase: string, statements = 0, more: { pending?: boolean; status?: string } = {}) =>
  readMindCase({
    id: 'c1',
    status: 'ACTIVE',
    phase,
    actions: Array.from({ length: statements }, (_, at) => ({
      id: `a${at}`,
      actionType: 'AGENT_STATEMENT',
      actorParticipantId: `p${at}`,
    })),
    ...more,
  })
const loaded = (...game: Parameters<typeof stand>): News => ({ what: 'loaded', session: stand(...game) })
const speaking = (statements: number) => loaded('STATEMENT_AGENTS', statements)
/**
 * `before` is the game at the time of the request. If one statement is loaded now, `heard(1)`
 * means that the request brought nothing new, while `heard(0)` means that it brought the first
 * one.
 */
const heard = (statements: number): News => ({ what: 'heard', before: stand('STATEMENT_AGENTS', statements) })
const told = (what: Exclude<News['what'], 'loaded' | 'heard'>): News => ({ what })
/**
 * The status is still "ACTIVE" here, so the phase alone ends this game.
 */
const over = loaded('RESULT', 3)
/**
 * The opposite case: the phase stays "MEMORY", and the status alone ends the game.
 */
const givenUp = loaded('MEMORY', 0, { status: 'ABANDONED' })

/** Applies the news one after the other. Returns the last state, and what has to be done then. */
function follow(...news: readonly News[]) {
  let now: Course = START
  let deeds: readonly string[] = []
  // The deeds are replaced at each step, so those of earlier news are lost on purpose. A row that
  // expects '' says that its last news causes nothing, not that nothing happened before.
  for (const one of news) [now, ...deeds] = advance(now, one)
  return { now, deeds: deeds.join(' ') }
}

// For example, the row with a statement between two answers: `heard(1)` raises the silences to 1,
// `speaking(2)` sets them back to 0, the late `heard(1)` changes nothing because 2 statements are
// more than 1, and `heard(2)` raises them to 1. That is below the limit of 2, so the next deed is
// still "ask". A failure sets them to 2 at once, but without the deed that asks the user.
test.each<[why: string, news: News[], next: ReturnType<typeof findNextDeed>, deeds: string]>([
  ['the first statement of an agent is requested automatically', [speaking(0)], 'ask', ''],
  [
    'a statement that is being written is awaited instead of requested again',
    [loaded('STATEMENT_AGENTS', 0, { pending: true })],
    'look',
    '',
  ],
  ['the next statement is requested after a new one has arrived', [speaking(0), speaking(1), heard(0)], 'ask', ''],
  ['a new statement is announced with a sound', [speaking(0), speaking(1)], 'ask', 'soundStatement'],
  ['the next statement is requested after a single answer without a new one', [speaking(1), heard(1)], 'ask', ''],
  [
    'the user is asked to continue after two successive answers without a new statement',
    [speaking(1), heard(1), heard(1)],
    undefined,
    'askToGoOn',
  ],
  [
    'the next statement is requested if a new one arrives between two answers without any',
    [speaking(1), heard(1), speaking(2), heard(1), heard(2)],
    'ask',
    '',
  ],
  ['no statement is requested after a failure', [speaking(1), told('interrupted')], undefined, ''],
  [
    'the next statement is requested when the user continues after a failure',
    [speaking(1), told('interrupted'), told('continued')],
    'ask',
    '',
  ],
  [
    'the next statement is requested when a new one arrives after a failure',
    [speaking(1), told('interrupted'), speaking(2)],
    'ask',
    'soundStatement',
  ],
  [
    "a failure before the agents' turn doesn't stop their statements",
    [loaded('STATEMENT_USER'), told('interrupted'), speaking(0)],
    'ask',
    '',
  ],
  ['no statement is requested after the last one', [speaking(2), loaded('INTERROGATION', 3), heard(2)], undefined, ''],
  ['no statement is requested after the user has given up', [speaking(1), told('leaving')], undefined, ''],
])('%s', (_why, news, next, deeds) => {
  const end = follow(...news)
  expect([findNextDeed(end.now), end.deeds]).toEqual([next, deeds])
})

/**
 * The sequence matters, since `follow` joins the deeds in the order in which `advance` returns
 * them.
 */
const END = 'dropStatement soundEnd tellEnd'
// The votes go from "open" to "sealed" with `voting`, and to "turning" if the game ends then.
// `voted` opens sealed votes but leaves turning ones alone, because the answer to the vote can
// come after the end was loaded. Only `turned` finishes the reveal.
test.each<[why: string, news: News[], votes: Course['votes'], isToTell: boolean, deeds: string]>([
  ['a finished game shows its result', [over], 'open', true, END],
  ['the result is shown only once', [over, over], 'open', true, ''],
  ['the votes are hidden while the user is voting', [loaded('FINAL_VOTE', 3), told('voting')], 'sealed', false, ''],
  [
    "the votes are shown again if the user's vote is refused",
    [loaded('FINAL_VOTE', 3), told('voting'), told('voted')],
    'open',
    false,
    '',
  ],
  [
    "the user's vote ends the game, and the votes are revealed one by one",
    [loaded('FINAL_VOTE', 3), told('voting'), over],
    'turning',
    true,
    END,
  ],
  [
    "the reveal of the votes continues when the answer to the user's vote arrives",
    [told('voting'), over, told('voted')],
    'turning',
    true,
    '',
  ],
  ['all votes are shown after the reveal', [told('voting'), over, told('voted'), told('turned')], 'open', true, ''],
  [
    "all votes are shown at once if the game ends after the user's vote was refused",
    [told('voting'), told('voted'), over],
    'open',
    true,
    END,
  ],
  [
    'no result is shown if the user gives up',
    [loaded('MEMORY'), told('leaving'), givenUp],
    'open',
    false,
    'dropStatement',
  ],
  ['the result is shown if the game was given up elsewhere', [loaded('MEMORY'), givenUp], 'open', true, END],
])('%s', (_why, news, votes, isToTell, deeds) => {
  const end = follow(...news)
  // `isEndToTell` stays true after the result was announced. That it is announced once shows in
  // the deeds: a second load of a finished game has no `tellEnd`.
  expect([end.now.votes, isEndToTell(end.now), end.deeds]).toEqual([votes, isToTell, deeds])
})
