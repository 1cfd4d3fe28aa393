/*
 * Drives createImageCreation through prompts, samples, unsent descriptions, ordering and saving,
 * against the service that runTestService provides. Pages opened with the same seed share one
 * stored description, so several tests open a second page to see what was kept or forgotten.
 * Faults are added shortly before the call they should hit, with times set to 1, so the attempt
 * after it goes through. The last test adds createDrawingHistory, which has to follow the same
 * drawings from outside the creation page.
 */
import { expect, test } from 'vitest'
import { moveOnUntil, runFastClock, waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { createDrawingHistory } from './drawingHistory'
import { composePrompt, createImageCreation, samplesOf } from './imageCreation'

const kit = runTestService({ now: () => Date.now() })
runFastClock()

/**
 * The page stays alive, so noteFailure puts errors in the view, where the tests read them, instead
 * of calling tellFailure.
 */
const openPage = () => ({ alive: true, onClose: () => () => {}, close: () => {} })

test('the prompt is the description with its style, and nothing without a description', () => {
  expect([
    composePrompt({ description: ' 剑客 ', style: '水彩' }),
    composePrompt({ description: '剑客', style: undefined }),
    composePrompt({ description: '  ', style: '水彩' }),
  ]).toEqual(['剑客，画风：水彩', '剑客', ''])
  // Batch 3 starts at index 9, the last of the ten samples, and wraps round to 0 and 1, the first
  // two of batch 0.
  expect(samplesOf(3)).toEqual([...samplesOf(3).slice(0, 1), ...samplesOf(0).slice(0, 2)])
})

test('a picture is drawn and saved to the library once, and the next attempt clears an error', async () => {
  const creation = createImageCreation(openPage())
  // While the drawing is busy, generate returns false without setting an error, so the state has
  // to settle before the message can be expected.
  await waitUntil(creation.drawing, ({ value }) => value === null)
  expect([await creation.generate(), creation.view.get().error]).toEqual([false, '请输入形象描述'])
  creation.describe('剑客')
  kit.service.faults.add({ path: '/image/tasks', method: 'POST', times: 1, refuse: { code: 400, message: '换个说法' } })
  expect([await creation.generate(), creation.view.get().error]).toEqual([false, '换个说法'])
  expect([await creation.generate(), creation.view.get().error]).toEqual([true, undefined])
  creation.chooseStyle('水彩')
  // The new task is still active, so the form is locked and the tap on a style changes nothing.
  expect(creation.form.get().style).toBeUndefined()

  await moveOnUntil(() => creation.drawing.get().value?.status === 'succeeded')
  const task = creation.drawing.get().value
  if (!task) throw new Error('no picture')
  // The save arrives but its answer is lost. savePictureToLibrary hands changeSurely a check of
  // the library, so the picture can be found there without a second request.
  kit.service.faults.add({ path: '/model/saveSu', times: 1, loseAnswer: true })
  // The first call sets isSaving before it awaits anything, so the second finds the page busy and
  // returns.
  await Promise.all([creation.save(task), creation.save(task)])
  expect(creation.view.get()).toMatchObject({ savedId: task.id, error: undefined })
  expect(kit.service.seen.filter(({ path }) => path === '/model/saveSu')).toHaveLength(1)
})

test('a description that was replaced by a sample or cleared can be put back, also after both', () => {
  const creation = createImageCreation(openPage(), '剑客')
  const [sample = ''] = samplesOf(0)
  creation.describe('写了很久的描述')
  creation.takeSample(sample)
  expect(creation.form.get().description).toBe(sample)
  snackSlot.get()?.action?.onTap()
  expect(creation.form.get().description).toBe('写了很久的描述')

  // Two replacements in a row: the undo has to bring back the user's own words, not the sample
  // that was cleared last.
  creation.takeSample(sample)
  creation.clearDescription()
  snackSlot.get()?.action?.onTap()
  expect(creation.form.get().description).toBe('写了很久的描述')
  creation.clearDescription()
  creation.takeSample(sample)
  snackSlot.get()?.action?.onTap()
  expect(creation.form.get().description).toBe('写了很久的描述')
  // Empties the text stored under the seed 剑客, so a page opened with that seed starts from the
  // seed again.
  creation.describe('')
})

test('a description that was not drawn is restored when the page opens with the same suggestion', async () => {
  const creation = createImageCreation(openPage(), '剑客')
  creation.describe('剑客，雪夜')
  const again = createImageCreation(openPage(), '剑客')
  // Unsent text is stored per seed: 书生 has none of its own and doesn't see what was typed under
  // 剑客.
  expect([again.form.get().description, createImageCreation(openPage(), '书生').form.get().description]).toEqual([
    '剑客，雪夜',
    '书生',
  ])
  // the text also comes back if the service refuses it and the user leaves
  kit.service.faults.add({ path: '/image/tasks', method: 'POST', times: 1, refuse: { code: 400, message: '换个说法' } })
  await again.generate()
  const third = createImageCreation(openPage(), '剑客')
  expect(third.form.get().description).toBe('剑客，雪夜')
  // This order is accepted, which forgets the stored text, so the next page falls back to its
  // seed.
  await third.generate()
  const next = createImageCreation(openPage(), '剑客')
  expect(next.form.get().description).toBe('剑客')
  // after the field was emptied, the page still opens with the suggestion
  next.describe('')
  expect(createImageCreation(openPage(), '剑客').form.get().description).toBe('剑客')
})

test('the user is told that another picture is still being drawn, and keeps the new description', async () => {
  await createImageCreation(openPage(), '剑客').generate()
  const next = createImageCreation(openPage(), '书生')
  // The result is true because there is a picture to show, even though it is the earlier one and
  // 书生 wasn't ordered.
  expect([await next.generate(), next.drawing.get().value?.prompt, next.form.get().description]).toEqual([
    true,
    '剑客',
    '书生',
  ])
  expect(snackSlot.get()?.text).toBe('已有图片正在生成，完成后再画这一张')
})

test('a description that could not be sent is kept if another picture is already being drawn', async () => {
  const creation = createImageCreation(openPage(), '画家')
  // Makes sure this page has found no picture before the other page orders one.
  await waitUntil(creation.drawing, ({ value }) => value === null)
  const other = createImageCreation(openPage(), '剑客')
  await other.generate()
  creation.describe('画家，海边')
  kit.service.faults.add({ path: '/image/tasks', method: 'POST', times: 1, refuse: { code: 500, status: 503 } })
  expect([await creation.generate(), creation.drawing.get().value?.prompt]).toEqual([true, '剑客'])
  // The drawing that turned up has the prompt 剑客, which differs from this form's prompt, so the
  // stored text isn't forgotten.
  expect(createImageCreation(openPage(), '画家').form.get().description).toBe('画家，海边')
  await moveOnUntil(() => other.drawing.get().value?.status === 'succeeded')
})

test('the history follows the progress of drawings, and two taps cancel a drawing once', async () => {
  const creation = createImageCreation(openPage(), '剑客')
  await creation.generate()
  const history = createDrawingHistory(openPage())
  await history.refresh()
  // Reads the state again on each call, because a task object taken earlier keeps its old status.
  const newest = () => history.state.get().items[0]
  expect(newest()?.status).toBe('queued')
  const task = newest()
  if (!task) throw new Error('no task')
  await Promise.all([history.cancel(task), history.cancel(task)])
  expect(newest()).toMatchObject({ status: 'cancelled', isRefunded: true })
  expect(kit.service.seen.filter(({ path }) => path.endsWith('/cancel'))).toHaveLength(1)

  // The cancellation went through the history, so this page may still hold the task as active, and
  // generate would then refuse to start.
  creation.startAnew()
  await creation.generate()
  await history.renew()
  // Nothing is refreshed by hand from here on: the history has to notice the progress itself while
  // the clock moves.
  await moveOnUntil(() => newest()?.status === 'succeeded')
})
