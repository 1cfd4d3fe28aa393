/*
 * Tests how liked agents are read and paged, with answers set at the test service.
 */
import { expect, test } from 'vitest'
import { pagedHolder } from '@/core/pagedHolder'
import { runTestService } from '@/core/testKit'
import { fetchLikedAgents, type LikedAgent } from './api'

const app = runTestService()

test('agents without an id are left out, but still count towards a full page', async () => {
  const item = (model_id: unknown) => ({ model_id, model_name: ' ', connect_count: '12' })
  // Ten records: ids 1 to 8, then 1 again and a blank one. The blank id and the duplicate are
  // dropped, which leaves 8 items, yet the ten raw records still make a full page.
  const data = [...Array.from({ length: 8 }, (_, place) => item(place + 1)), item(1), item(' ')]
  app.service.faults.add({ path: '/model/getMylikeWithModel', times: 1, refuse: { code: 200, data } })
  const list = pagedHolder<LikedAgent>({ load: fetchLikedAgents, keyOf: ({ agentId }) => agentId })
  await list.refresh()
  expect(list.state.get()).toMatchObject({ items: { length: 8 }, hasMore: true })
  expect(list.state.get().items[0]).toMatchObject({ name: '未命名智能体', introduction: '暂无介绍', connectCount: 12 })
})

test('a refused request is an error, not an empty list', async () => {
  app.service.faults.add({ path: '/model/getMylikeWithModel', refuse: { code: 500 } })
  await expect(fetchLikedAgents(0)).rejects.toThrow()
})
