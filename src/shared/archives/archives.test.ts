import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fetchActiveArchive, fetchArchives } from '.'

const kit = runTestService()

test('at most one archive is active, and a refused request throws an error', async () => {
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
  expect(await fetchActiveArchive('10001')).toMatchObject({ id: '2' })
  kit.service.faults.add({ path, refuse: { code: 500 } })
  await expect(fetchArchives('10001')).rejects.toThrow('服务繁忙')
})
