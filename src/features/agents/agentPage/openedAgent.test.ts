import { beforeEach, expect, test } from 'vitest'
import { countWithFlag } from '@/core/flagChanges'
import type { Page } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { agentLikes } from '@/shared/agents'
import { snackSlot } from '@/ui/feedback/slots'
import { statCountText } from './agentWords'
import { agentLoadErrorText, createOpenedAgent } from './openedAgent'

const app = runTestService()
beforeEach(() => snackSlot.clear())

/** No user likes this agent yet. */
const AGENT = '10002'

function openAgent(agentId = AGENT) {
  const closers: (() => void)[] = []
  const page = { alive: true, onClose: (close: () => void) => closers.push(close) } as unknown as Page
  const agent = createOpenedAgent(page, agentId)
  const like = () => {
    const { value } = agent.detail.state.get()
    if (!value) throw new Error('no record')
    const isLiked = agentLikes.state.get().get(agentId)?.on ?? value.liked
    return [isLiked, countWithFlag(value.likeCount, value.liked, isLiked)]
  }
  const close = () => {
    for (const end of closers) end()
  }
  return { agent, like, close, loaded: () => expect.poll(() => agent.detail.state.get().loading).toBe(false) }
}

const votes = () => app.service.seen.filter(({ path }) => path === '/model/voteModel').length

test('a like is sent once, and is still there when the agent is opened again', async () => {
  const first = openAgent()
  await first.loaded()
  const [, count] = first.like() as [boolean, number]
  await Promise.all([first.agent.toggleLike(false), first.agent.toggleLike(true)])
  expect([first.like(), votes()]).toEqual([[true, count + 1], 1])
  first.close()
  const again = openAgent()
  await again.loaded()
  expect(again.like()).toEqual([true, count + 1])
  await again.agent.toggleLike(true)
  expect(again.like()).toEqual([false, count])
})

test('a refused like restores heart and count', async () => {
  const { agent, like, loaded } = openAgent()
  await loaded()
  const before = like()
  app.service.faults.add({ path: '/model/voteModel', refuse: { code: 500 } })
  await agent.toggleLike(false)
  await loaded()
  expect([like(), snackSlot.get()?.text]).toEqual([before, '操作失败，请稍后重试'])
})

test('a like is shown if the service has saved it and only the answer gets lost', async () => {
  const { agent, like, loaded } = openAgent()
  await loaded()
  app.service.faults.add({ path: '/model/voteModel', times: 1, loseAnswer: true })
  await agent.toggleLike(false)
  await loaded()
  expect(like()[0]).toBe(true)
})

test('after a tap, the heart matches the service, even if another device has liked the agent meanwhile', async () => {
  const { agent, like, loaded } = openAgent()
  await loaded()
  app.service.state.agents.get(AGENT)?.likedBy.set('20001', 0)
  await agent.toggleLike(false)
  await loaded()
  expect(like()[0]).toBe(false)
})

test('the error tells a missing agent from a lost connection, and large counts are shortened', async () => {
  const { agent, loaded } = openAgent('404')
  await loaded()
  expect(agentLoadErrorText(agent.detail.state.get().error)).toBe('未找到该模型信息')
  app.service.faults.add({ path: '/model/getModelInfo', loseAnswer: true })
  await agent.detail.refresh()
  expect(agentLoadErrorText(agent.detail.state.get().error)).toBe('网络连接失败，请检查网络后重试')
  expect([999, 1500, 1_234_567].map(statCountText)).toEqual(['999', '1.5K', '1234.6K'])
})

test("the page of an agent is still shown if its red packet can't be loaded", async () => {
  const { agent } = openAgent()
  await expect.poll(() => agent.redPacket.get()?.remainCount).toBe(10)
  app.service.faults.add({ path: '/comment/red-packet/active', refuse: { code: 500 } })
  const other = openAgent('10003')
  await other.loaded()
  expect([other.agent.redPacket.get(), other.agent.detail.state.get().error]).toEqual([undefined, undefined])
})

test("the author sees the result of an agent's safety check without reloading the page", async () => {
  const agent = Object.assign(app.service.state.agents.get('10005') ?? {}, { authorId: '20001', safetyState: 0 })
  const { agent: opened, loaded } = openAgent('10005')
  await loaded()
  const readState = () => opened.detail.state.get().value?.contentReviewState
  expect(readState()).toBe(0)
  agent.safetyState = 1
  await expect.poll(readState, { timeout: 4000 }).toBe(1)
})
