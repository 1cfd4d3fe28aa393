import { beforeEach, expect, test } from 'vitest'
import { liveRoomOf } from '#service/shared/liveRooms'
import type { Agent, Person } from '#service/world/records'
import { apiPost } from '@/core/api'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { startReleaseAgent } from './release'

const app = runTestService()
beforeEach(() => snackSlot.clear())

function release(answer: boolean) {
  const steps: string[] = []
  const page = { alive: true, close: () => void steps.push('page closed') }
  const agent = { agentId: '10001', agentName: '沈砚', isPrivate: false, cardType: undefined }
  const run = startReleaseAgent(page, agent, {
    confirm: async () => answer,
    showProgress: () => {
      steps.push('progress')
      return () => void steps.push('progress ended')
    },
  })
  return { run, steps }
}

const authorOf = () => app.service.state.agents.get('10001')?.authorId

test('an agent is only released after a confirmation, and then its page closes', async () => {
  const refused = release(false)
  await refused.run
  expect([refused.steps, authorOf()]).toEqual([[], '20001'])
  const { run, steps } = release(true)
  await run
  expect([steps, authorOf()]).toEqual([['progress', 'progress ended', 'page closed'], ''])
})

test.each([
  ['releases', () => release(true).run],
  ['deletes', () => apiPost('/phone/deleteDezIV', { query: { model_id: '10001' } })],
])('an author who %s an agent gets back the coins for its lucky bags and its red packet', async (_how, giveUp) => {
  const { state } = app.service
  const { purse } = state.people.get('20001') as Person
  const before = purse.copper
  const agent = state.agents.get('10001') as Agent
  liveRoomOf(state, agent).pool = 80
  const terms = { id: '1', amount: 50, count: 5, mode: 'EQUAL', blessing: '', minChats: 0 } as const
  agent.redPacket = {
    ...terms,
    status: 'ACTIVE',
    grabs: [{ userId: '20021', amount: 10, at: 0 }],
    createdAt: Date.now(),
  }
  await giveUp()
  expect(purse.copper).toBe(before + 80 + 40)
})

test('a release counts as successful if only its answer gets lost', async () => {
  app.service.faults.add({ path: '/model/releaseAgent', loseAnswer: true })
  const { run, steps } = release(true)
  await run
  expect([steps.at(-1), snackSlot.get()]).toEqual(['page closed', undefined])
})

test('a refused release shows an error and leaves the page open', async () => {
  app.service.faults.add({ path: '/model/releaseAgent', refuse: { code: 500 } })
  const { run, steps } = release(true)
  await run
  expect([steps, snackSlot.get()?.text]).toEqual([['progress', 'progress ended'], '释放失败，请稍后重试'])
})
