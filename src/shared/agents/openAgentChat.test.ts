import { afterEach, expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { followReview } from '@/shared/contentReview/reviewProgress'
import { snackSlot } from '@/ui/feedback/slots'
import { ensureAgentChattable, openAgentChat, ownAgents } from '.'

const app = runTestService()
afterEach(() => vi.restoreAllMocks())

test('an agent opens as a chat, a live room or a game, depending on its type', async () => {
  const push = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  const idOf = (kind: string) => [...app.service.state.agents.values()].find((agent) => agent.kind === kind)?.id ?? ''
  expect(await openAgentChat(' ')).toBe(false)
  expect(await openAgentChat('10001')).toBe(true)
  expect(await openAgentChat('10001', ' live ')).toBe(true)
  expect(await openAgentChat(idOf('GAME'), 'GAME')).toBe(true)
  expect(await openAgentChat('a/b', 'GROUP')).toBe(false)
  const [save] = app.service.state.storySaves.keys()
  expect(push.mock.calls.map((target: unknown[]) => target[0])).toEqual(['/chat', '/liveRoom', `/stories/chat/${save}`])
  expect([app.service.seen.at(-1)?.path, snackSlot.get()?.text]).toEqual(['/agent-card/a%2Fb/play', '智能体不存在'])
})

test('a chat is blocked only if the review clearly forbids it', async () => {
  const answer = (data: unknown) =>
    app.service.faults.add({ path: '/agent/content-review/status', times: 1, refuse: { code: 200, data } })
  expect(await ensureAgentChattable('1', 1)).toBe(true)
  expect(app.service.seen).toEqual([])
  const present = vi.spyOn(router, 'present').mockResolvedValue(undefined)
  Object.assign(app.service.state.agents.get('10002') ?? {}, { authorId: '20001' })
  const rejected = { state: 2, can_chat: 'maybe', canChat: false }
  answer(rejected)
  expect(await ensureAgentChattable('1', 2)).toBe(false)
  // other users can't do anything about the review, so they don't see it
  expect([present.mock.calls.length, snackSlot.get()?.text]).toEqual([0, '这个智能体暂时不能聊天，过些时候再来看看'])
  answer(rejected)
  expect(await ensureAgentChattable('10002', 2)).toBe(false)
  await expect.poll(() => present.mock.calls.length).toBe(1)
  answer({})
  expect(await ensureAgentChattable('1', 0)).toBe(true)
  answer(null)
  expect(await ensureAgentChattable('1', 3)).toBe(true)
})

test('the user can chat after waiting for the review, and the list of agents shows the new state', async () => {
  const agent = Object.assign(app.service.state.agents.get('10002') ?? {}, { authorId: '20001', safetyState: 0 })
  await ownAgents.refresh()
  const readState = () => ownAgents.state.get().value?.find(({ agentId }) => agentId === '10002')?.contentReviewState
  expect(readState()).toBe(0)
  vi.spyOn(router, 'present').mockResolvedValue('chat')
  expect(await ensureAgentChattable('10002', 0)).toBe(true)

  agent.safetyState = 1
  followReview({ agentId: '10002' })
  await expect.poll(readState).toBe(1)
})
