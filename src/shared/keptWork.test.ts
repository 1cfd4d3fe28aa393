import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { stateHolder } from '@/core/holders'
import { fakeLocks } from '@/platform/fakeLocks'
import { devicePrefs } from '@/platform/prefs'
import { toastSlot } from '@/ui/feedback/slots'
import { forgetWork, keepWork } from './keptWork'

beforeEach(() => vi.stubGlobal('navigator', { locks: fakeLocks() }))
afterEach(async () => {
  vi.unstubAllGlobals()
  for (const key of await devicePrefs.keys('kept_work')) await devicePrefs.remove(key)
})

async function openForm(name = 'agent:new') {
  const closers: (() => void)[] = []
  const text = stateHolder('')
  let given = name
  const kept = keepWork(
    { onClose: (closer) => closers.push(closer) as never },
    { name: () => given, state: text, write: () => text.get() || undefined },
  )
  text.set((await kept.start()) ?? '')
  return {
    text,
    kept,
    write: (words: string) => text.set(words),
    rename: (next: string) => {
      given = next
    },
    close: () => {
      for (const closer of closers) closer()
    },
  }
}

test("two tabs with the same form do not overwrite each other's text", async () => {
  const [first, second] = [await openForm(), await openForm()]
  first.write('林夕')
  second.write('阿舟')
  first.close()
  second.close()
  const again = [await openForm(), await openForm(), await openForm()]
  expect(again.map(({ text }) => text.get())).toEqual(['林夕', '阿舟', ''])
  // publishing the first form must not remove the text of the second
  await again[0]?.kept.forget()
  for (const form of again) form.close()
  expect((await openForm()).text.get()).toBe('阿舟')
})

test('a form that is opened again right after it was closed contains everything that was written', async () => {
  const form = await openForm()
  form.write('刚写下的')
  form.close()
  expect((await openForm()).text.get()).toBe('刚写下的')
})

test('only users who leave unsaved work are told that it is still there', async () => {
  const form = await openForm()
  await form.kept.tellUnsaved()
  expect(toastSlot.get()).toBeUndefined()
  form.write('没保存的')
  await form.kept.tellUnsaved()
  expect(toastSlot.get()?.text).toBe('刚才的内容还没有保存，再打开时还在')
})

test('unsaved work that gets the name of other work does not overwrite it', async () => {
  const [early, late] = [await openForm('sms:129'), await openForm('sms:new')]
  early.write('先写的')
  early.close()
  late.write('后写的')
  await late.kept.update()
  late.rename('sms:129')
  await late.kept.update()
  late.close()
  const again = [await openForm('sms:129'), await openForm('sms:129'), await openForm('sms:new')]
  expect(again.map(({ text }) => text.get())).toEqual(['先写的', '后写的', ''])
})

test('unsaved work follows its form to a new name, and can be deleted under that name', async () => {
  const form = await openForm()
  form.write('草稿')
  await form.kept.update()
  form.rename('agent:7')
  await form.kept.update()
  expect((await openForm()).text.get()).toBe('')
  form.close()
  const again = await openForm('agent:7')
  expect(again.text.get()).toBe('草稿')
  again.close()
  await forgetWork('agent:7')
  expect(await devicePrefs.keys('kept_work')).toEqual([])
})
