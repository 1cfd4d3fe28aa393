import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { createConversationConstraint } from './conversationConstraint'

const app = runTestService()
const PATH = '/message/conversation-constraint'
const openConstraint = (wantsUnsaved = async () => true) => createConversationConstraint('10001', wantsUnsaved)

test('a constraint can be saved and cleared, and unsaved text survives a failed save and closing the sheet', async () => {
  const constraint = openConstraint()
  app.service.faults.add({ path: PATH, times: 1, refuse: { code: 500, message: '' } })
  await constraint.load()
  expect(constraint.state.get()).toMatchObject({ loading: false, loadError: '对话约束加载失败' })
  await constraint.load()
  constraint.type(' 少用反问 ')
  app.service.faults.add({ path: PATH, method: 'PUT', times: 1, refuse: { code: 500, message: '' } })
  expect(await constraint.save()).toBe(false)
  expect(constraint.state.get()).toMatchObject({ text: ' 少用反问 ', saveError: '对话约束保存失败' })

  const again = openConstraint()
  await again.load()
  expect(again.state.get()).toMatchObject({ text: ' 少用反问 ', savedValue: '' })
  expect(await again.save()).toBe(true)
  again.type('')
  expect(await again.save()).toBe(true)
  const third = openConstraint()
  await third.load()
  expect(third.state.get().text).toBe('')
})

test('a constraint that was changed in another tab is only replaced after a question', async () => {
  const wantsUnsaved = vi.fn(async () => false)
  const here = openConstraint(wantsUnsaved)
  const there = openConstraint()
  await Promise.all([here.load(), there.load()])
  there.type('说话慢一点')
  await there.save()
  here.type('少用反问')
  expect(await here.save()).toBe(false)
  expect(here.state.get()).toMatchObject({ text: '说话慢一点', savedValue: '说话慢一点', saving: false })

  // the same if the unsaved text is from an earlier opening
  here.type('少用反问')
  there.type('多讲笑话')
  await there.save()
  unsavedTexts.keep('constraint 10001', '少用反问')
  unsavedTexts.keep('constraint 10001 before', '说话慢一点')
  const later = openConstraint(wantsUnsaved.mockResolvedValue(true))
  await later.load()
  expect(later.state.get().text).toBe('少用反问')
  expect(await later.save()).toBe(true)
  expect(wantsUnsaved).toHaveBeenCalledTimes(2)
})
