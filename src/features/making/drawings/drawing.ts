import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { outboxFor } from '@/shared/outbox'
import { createLostOrders, createPaidTask, isTaskActive } from '@/shared/paidTasks'
import { showSnack } from '@/ui/feedback'
import { cancelImageTask, fetchImageTask, fetchImageTasks, submitImageTask } from './api'
import type { ImageTask } from './imageTask'

const drawings = outboxFor('drawing', { endsWithRefusal: true, isMeantOnce: true })

/** Clocks differ by so much, in milliseconds; no drawing is as fast. */
const CLOCK_SLACK = 5000

const lostDrawings = createLostOrders(
  drawings,
  async () => (await fetchImageTasks(0)).items,
  ({ key, at }, { prompt, createTime }) => prompt === key && createTime.getTime() > at - CLOCK_SLACK,
)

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
  async function findDrawn(isMeant: (task: ImageTask) => boolean = () => true): Promise<ImageTask | undefined> {
    // an order on its way may be the repeat, and whoever has left is shown it at the next visit
    const canShow = () => page.alive && !paid.state.get().busy
    const drawn = await lostDrawings.settle((_, task) => canShow() && isMeant(task))
    for (const task of drawn) {
      const { value } = paid.state.get()
      if (!value) paid.show(task)
      else if (value.id !== task.id) showSnack('上次的图片也画了，可在“生成记录”中查看')
    }
    return drawn.at(-1)
  }
  const showLost = () => findDrawn().catch(console.debug)

  /** Whoever never heard of a drawing may have changed the words since, and wouldn't want to pay for both. */
  async function isFirst(prompt: string): Promise<boolean> {
    const isEarlier = (task: ImageTask) => task.prompt !== prompt && task.status === 'succeeded'
    const earlier = await findDrawn(isEarlier).catch(console.debug)
    if (earlier) showSnack('上次的图片已经画好，这次没有再扣费。还要画新的，请重新生成')
    return !earlier
  }
  return {
    state: paid.state,
    showLost,
    takeWords() {
      void showLost()
      return paid.takeWords()
    },
    startAnew: paid.dismiss,
    /**
     * `description` is what comes back to the user if it fails: the style is no part of their words. `onTaken` says that
     * the service has them, also when the page has closed since.
     */
    draw(prompt: string, description: string, onTaken = () => {}) {
      const hasDoubt = drawings.state.get().some(({ key }) => key !== prompt)
      return paid.order({
        key: prompt,
        text: description,
        ...(hasDoubt && { confirm: () => isFirst(prompt) }),
        async send(id) {
          const answer = await submitImageTask(prompt, id)
          onTaken()
          return answer
        },
      })
    },
    async cancel() {
      const task = paid.state.get().value
      const isCancelled = (now: ImageTask | null) => now?.status === 'cancelled'
      // one that has begun while the user was being asked is refused by the service, in words
      if (task && isTaskActive(task)) await paid.command('cancel', () => cancelImageTask(task.id), isCancelled)
    },
  }
}
