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
const heard = (statements: number): News => ({ what: 'heard', before: stand('STATEMENT_AGENTS', statements) })
const told = (what: Exclude<News['what'], 'loaded' | 'heard'>): News => ({ what })
const over = loaded('RESULT', 3)
const givenUp = loaded('MEMORY', 0, { status: 'ABANDONED' })

/** Applies the news one after the other. Returns the last state, and what has to be done then. */
function follow(...news: readonly News[]) {
  let now: Course = START
  let deeds: readonly string[] = []
  for (const one of news) [now, ...deeds] = advance(now, one)
  return { now, deeds: deeds.join(' ') }
}

test.each<[why: string, news: News[], next: ReturnType<typeof findNextDeed>, deeds: string]>([
  ['the agents speak by themselves', [speaking(0)], 'ask', ''],
  ['a statement that is being written is waited for', [loaded('STATEMENT_AGENTS', 0, { pending: true })], 'look', ''],
  ['each new one is heard', [speaking(0), speaking(1), heard(0)], 'ask', ''],
  ['… with a sound', [speaking(0), speaking(1)], 'ask', 'soundStatement'],
  ['one answer without news is no silence', [speaking(1), heard(1)], 'ask', ''],
  ['two in a row are', [speaking(1), heard(1), heard(1)], undefined, 'askToGoOn'],
  ['two with news in between are none', [speaking(1), heard(1), speaking(2), heard(1), heard(2)], 'ask', ''],
  ['nobody asks on after a failure', [speaking(1), told('interrupted')], undefined, ''],
  ['… until the user wants to', [speaking(1), told('interrupted'), told('continued')], 'ask', ''],
  ['… or somebody has spoken after all', [speaking(1), told('interrupted'), speaking(2)], 'ask', 'soundStatement'],
  ['an earlier failure counts for nothing', [loaded('STATEMENT_USER'), told('interrupted'), speaking(0)], 'ask', ''],
  ['the last statement ends it', [speaking(2), loaded('INTERROGATION', 3), heard(2)], undefined, ''],
  ['whoever gives up hears no more', [speaking(1), told('leaving')], undefined, ''],
])('statements: %s', (_why, news, next, deeds) => {
  const end = follow(...news)
  expect([findNextDeed(end.now), end.deeds]).toEqual([next, deeds])
})

const END = 'dropStatement soundEnd tellEnd'
test.each<[why: string, news: News[], votes: Course['votes'], isToTell: boolean, deeds: string]>([
  ['a game that is over tells its end', [over], 'open', true, END],
  ['… once', [over, over], 'open', true, ''],
  ['the last vote is sealed', [loaded('FINAL_VOTE', 3), told('voting')], 'sealed', false, ''],
  ['… until it is refused', [loaded('FINAL_VOTE', 3), told('voting'), told('voted')], 'open', false, ''],
  ['it ends the game, and all are turned', [loaded('FINAL_VOTE', 3), told('voting'), over], 'turning', true, END],
  ['… for as long as the user looks', [told('voting'), over, told('voted')], 'turning', true, ''],
  ['… and no longer', [told('voting'), over, told('voted'), told('turned')], 'open', true, ''],
  ['a vote that fails ends nothing later', [told('voting'), told('voted'), over], 'open', true, END],
  ['who gives up is told no end', [loaded('MEMORY'), told('leaving'), givenUp], 'open', false, 'dropStatement'],
  ['a game that was given up elsewhere is over', [loaded('MEMORY'), givenUp], 'open', true, END],
])('end: %s', (_why, news, votes, isToTell, deeds) => {
  const end = follow(...news)
  expect([end.now.votes, isEndToTell(end.now), end.deeds]).toEqual([votes, isToTell, deeds])
})
