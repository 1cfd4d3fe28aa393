import { afterEach, expect, test } from 'vitest'
import { devicePrefs } from '@/platform/prefs'
import { toastSlot } from '@/ui/feedback/slots'
import { fillIn } from './keptForm'

afterEach(async () => {
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

test('closing a form without saving shows a message, and its text is kept until it is saved', async () => {
  const saved = { name: '阿温', persona: '' }
  const open = (use: Parameters<typeof fillIn<typeof saved, boolean>>[2]) => fillIn('character:1', saved, use)
  await open(async () => undefined)
  expect(toastSlot.get()).toBeUndefined()
  await open(async ({ state }) => state.patch({ persona: '嘴硬心软' }) as undefined)
  expect(toastSlot.get()?.text).toBe('刚才的内容还没有保存，再打开时还在')
  const answer = await open(async ({ state, restored }) => {
    expect([state.get().persona, restored.state.get() !== undefined]).toEqual(['嘴硬心软', true])
    return true
  })
  expect(answer).toBe(true)
  await open(async ({ state }) => void expect(state.get()).toEqual(saved))
})
