/*
 * Taps hearts against the test service and compares what the app shows with the likes the service
 * holds. The clock is a plain variable that only moves forward, because likeCard keeps its pauses
 * in a map that outlives a single test.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { agentLikes } from '@/shared/agents'
import { likeCard } from './likeCard'

const app = runTestService()

let time = 0
const tap = (agentId: string) => likeCard(agentId, () => time)
/** Taps after a pause. Without the pause, several taps count as one. */
const tapLater = (agentId: string) => {
  // Exactly the pause of likeCard, which ignores a tap only while its time is below the limit, so
  // 500 is just enough.
  time += 500
  return tap(agentId)
}
const isFull = (agentId: string) => agentLikes.state.get().get(agentId)?.on
const likersOf = (agentId: string) => app.service.state.agents.get(agentId)?.likedBy ?? new Map()
const votes = () => app.service.seen.filter(({ path }) => path === '/model/voteModel')

test('a double tap counts as one, and the heart stays as it is if the service refuses a change', async () => {
  time += 500
  // The second tap on 10003 finds the limit at infinity, which the first one set before it awaited
  // anything.
  await Promise.all([tap('10003'), tap('10002'), tap('10003')])
  // The clock still stands at 500 and the pause lasts until 1000, so this tap sends nothing: two
  // votes in all.
  await tap('10003')
  expect([isFull('10003'), isFull('10002'), votes().length]).toEqual([true, true, 2])
  app.service.faults.add({ path: '/model/voteModel', times: 1, refuse: { code: 500, message: '操作太频繁' } })
  await expect(tapLater('10003')).rejects.toThrow('操作太频繁')
  expect(isFull('10003')).toBe(true)
  await tapLater('10003')
  expect([isFull('10003'), likersOf('10003').has('20001')]).toEqual([false, false])
})

test('tapping the empty heart of an agent that is already liked fills it and keeps the like', async () => {
  // Written straight into the service, so agentLikes doesn't know of this like and likeCard has to
  // ask first.
  likersOf('10001').set('20001', 0)
  await tapLater('10001')
  expect([isFull('10001'), votes()]).toEqual([true, []])
  await tapLater('10001')
  expect([isFull('10001'), likersOf('10001').has('20001')]).toEqual([false, false])
})

test('tapping a full heart from an earlier start empties it, whether or not the service still has the like', async () => {
  likersOf('10001').set('20001', 0)
  for (const id of ['10001', '10002']) agentLikes.remember(id, true)
  await tapLater('10001')
  await tapLater('10002')
  expect([isFull('10001'), likersOf('10001').has('20001')]).toEqual([false, false])
  expect([isFull('10002'), likersOf('10002').has('20001')]).toEqual([false, false])
})

test('a like is shown if only its answer gets lost, and the next tap removes it', async () => {
  // The service stores the like although the request seems to fail, and the tap must still
  // resolve.
  app.service.faults.add({ path: '/model/voteModel', times: 1, loseAnswer: true })
  await tapLater('10003')
  expect([isFull('10003'), likersOf('10003').has('20001')]).toEqual([true, true])
  await tapLater('10003')
  expect([isFull('10003'), likersOf('10003').has('20001')]).toEqual([false, false])
})
