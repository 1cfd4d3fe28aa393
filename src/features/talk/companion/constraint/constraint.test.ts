import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { createConversationConstraint } from './conversationConstraint'

const app = runTestService()
const PATH = '/message/conversation-constraint'

test('a constraint can be saved and cleared, and unsaved text survives a failed save and closing the sheet', async () => {
  const constraint = createConversationConstraint('10001')
  app.service.faults.add({ path: PATH, times: 1, refuse: { code: 500, message: '' } })
  await constraint.load()
  expect(constraint.state.get()).toMatchObject({ loading: false, loadError: '对话约束加载失败' })
  await constraint.load()
  constraint.type(' 少用反问 ')
  app.service.faults.add({ path: PATH, times: 1, refuse: { code: 500, message: '' } })
  expect(await constraint.save()).toBe(false)
  expect(constraint.state.get()).toMatchObject({ text: ' 少用反问 ', saveError: '对话约束保存失败' })

  const again = createConversationConstraint('10001')
  await again.load()
  expect(again.state.get()).toMatchObject({ text: ' 少用反问 ', savedValue: '' })
  expect(await again.save()).toBe(true)
  again.type('')
  expect(await again.save()).toBe(true)
  const third = createConversationConstraint('10001')
  await third.load()
  expect(third.state.get().text).toBe('')
})
