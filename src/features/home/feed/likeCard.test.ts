import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { agentLikes } from '@/shared/agents'
import { likeCard } from './likeCard'

const app = runTestService()

let time = 0
const tap = (agentId: string) => likeCard(agentId, () => time)
/** Taps after a pause. Without the pause, several taps count as one. */
const tapLater = (agentId: string) => {
  time += 500
  return tap(agentId)
}
const isFull = (agentId: string) => agentLikes.state.get().get(agentId)?.on
const likersOf = (agentId: string) => app.service.state.agents.get(agentId)?.likedBy ?? new Map()
const votes = () => app.service.seen.filter(({ path }) => path === '/model/voteModel')

test('a double tap is one, and what the service refuses changes nothing', async () => {
  time += 500
  await Promise.all([tap('10003'), tap('10002'), tap('10003')])
  await tap('10003')
  expect([isFull('10003'), isFull('10002'), votes().length]).toEqual([true, true, 2])
  app.service.faults.add({ path: '/model/voteModel', times: 1, refuse: { code: 500, message: '操作太频繁' } })
  await expect(tapLater('10003')).rejects.toThrow('操作太频繁')
  expect(isFull('10003')).toBe(true)
  await tapLater('10003')
  expect([isFull('10003'), likersOf('10003').has('20001')]).toEqual([false, false])
})

test('an empty heart of an agent that was liked long ago fills, and the like stays', async () => {
  likersOf('10001').set('20001', 0)
  await tapLater('10001')
  expect([isFull('10001'), votes()]).toEqual([true, []])
  await tapLater('10001')
  expect([isFull('10001'), likersOf('10001').has('20001')]).toEqual([false, false])
})

test('a heart that an earlier start has kept goes by what the service says today', async () => {
  likersOf('10001').set('20001', 0)
  for (const id of ['10001', '10002']) agentLikes.remember(id, true)
  await tapLater('10001')
  await tapLater('10002')
  expect([isFull('10001'), likersOf('10001').has('20001')]).toEqual([false, false])
  expect([isFull('10002'), likersOf('10002').has('20001')]).toEqual([false, false])
})

test('a like whose answer is lost is found out, and the next tap takes it away', async () => {
  app.service.faults.add({ path: '/model/voteModel', times: 1, loseAnswer: true })
  await tapLater('10003')
  expect([isFull('10003'), likersOf('10003').has('20001')]).toEqual([true, true])
  await tapLater('10003')
  expect([isFull('10003'), likersOf('10003').has('20001')]).toEqual([false, false])
})
