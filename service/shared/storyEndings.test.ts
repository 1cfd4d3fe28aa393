/*
 * Checks that reached endings are kept apart from the saves they came from, so that counts, ranks
 * and a user's own list remain once the saves are gone.
 */
import { expect, test } from 'vitest'
import { makeWorld } from '../world/makeWorld'
import { storyBook } from './storyBook'
import { countEndings, endingsOf, noteEnding } from './storyEndings'

test('a reached ending still counts, with its rank, after the save is deleted', () => {
  const state = makeWorld(Date.now)
  const book = storyBook(state, Date.now)
  const [story] = state.stories.values()
  const [first, second] = state.people.values()
  if (!story || !first || !second) return expect.unreachable()
  const ending = { kind: 'SECRET', title: '灯下', summary: '' }
  const before = countEndings(state, story.id).players
  const save = book.begin(first, story.id)
  // The branch repeats the first user's ending, so three calls add only two players.
  for (const one of [save, book.branch(save), book.begin(second, story.id)]) noteEnding(state, one, ending)
  state.storySaves.clear()

  const { endings, players, rankOf } = countEndings(state, story.id)
  expect(players).toBe(before + 2)
  expect(endings).toContainEqual({ kind: 'SECRET', players: 2 })
  // Ranks follow the order of arrival, so the order of the calls above matters.
  expect([first, second].map(({ id }) => rankOf('SECRET', id).rank)).toEqual([1, 2])
  expect(endingsOf(state, first.id, story.id)).toEqual([ending])
})
