import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fetchArchives, resolveConversationId } from '.'

const kit = runTestService()

test('the open conversation is named by its archive, and by the agent alone when nobody knows', async () => {
  const archives = [
    { id: 1, is_active: 'true' },
    { id: 2, is_active: true, message_count: '12' },
  ]
  const path = '/chat/archive/list'
  kit.service.faults.add({ path, times: 2, refuse: { code: 200, data: archives } })
  expect(await fetchArchives('10001')).toMatchObject([
    { id: '1', name: '档案', isActive: false },
    { id: '2', messageCount: 12 },
  ])
  expect(await resolveConversationId('10001')).toBe('10001#2')
  expect(await resolveConversationId('10001')).toBe('10001')
  kit.service.faults.add({ path, refuse: { code: 500 } })
  await expect(fetchArchives('10001')).rejects.toThrow('服务繁忙')
  expect(await resolveConversationId('10001')).toBe('10001')
})
