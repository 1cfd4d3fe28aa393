import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { outboxFor } from '@/shared/outbox'
import { createPaidTask, isTaskActive } from '@/shared/paidTasks'
import { cancelImageTask, fetchImageTask, fetchImageTasks, submitImageTask } from './api'
import type { ImageTask } from './imageTask'

const drawings = outboxFor('drawing', { endsWithRefusal: true })

/** Clocks differ by so much, in milliseconds; no drawing is as fast. */
const CLOCK_SLACK = 5000

/** One drawing at a time. The service has no "current" one: it stands in the history. */
export function createDrawing(page: Pick<Page, 'alive' | 'onClose'>) {
  const paid = createPaidTask<ImageTask>(page, {
    outbox: drawings,
    place: '',
    unheard: '图片没有开始生成',
    every: 3000,
    load: async (running) =>
      running ? fetchImageTask(running.id) : (await fetchImageTasks(0)).items.find(isTaskActive),
    onEnd: ({ status }) => status === 'succeeded' && haptic('medium'),
  })
  void paid.refresh()

  /** What was drawn although its answer got lost: whoever gets the words back without it would pay for them again. */
  async function findDrawn() {
    await drawings.ready()
    const lost = drawings.state.get().filter(({ state }) => state !== 'sending' && state !== 'refused')
    if (lost.length === 0) return
    const { items } = await fetchImageTasks(0)
    for (const { id, key, at } of lost) {
      const task = items.find(({ prompt, createTime }) => prompt === key && createTime.getTime() > at - CLOCK_SLACK)
      const now = drawings.state.get().find((entry) => entry.id === id)
      if (!task || !now || now.state === 'sending') continue
      await drawings.settle(id)
      const { value, busy } = paid.state.get()
      if (page.alive && !value && !busy) paid.show(task)
    }
  }
  const showLost = () => findDrawn().catch(console.debug)
  return {
    state: paid.state,
    showLost,
    takeWords() {
      void showLost()
      return paid.takeWords()
    },
    startAnew: paid.dismiss,
    /** `description` is what comes back to the user if it fails: the style is no part of their words. */
    draw: (prompt: string, description: string) =>
      paid.order({ key: prompt, text: description, send: (id) => submitImageTask(prompt, id) }),
    async cancel() {
      const task = paid.state.get().value
      const isCancelled = (now: ImageTask | null) => now?.status === 'cancelled'
      // one that has begun while the user was being asked is refused by the service, in words
      if (task && isTaskActive(task)) await paid.command('cancel', () => cancelImageTask(task.id), isCancelled)
    },
  }
}
