import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { outboxFor } from '@/shared/outbox'
import { createLostOrders, createPaidTask, isTaskActive } from '@/shared/paidTasks'
import { showSnack } from '@/ui/feedback'
import { cancelImageTask, fetchImageTask, fetchImageTasks, submitImageTask } from './api'
import type { ImageTask } from './imageTask'

const drawings = outboxFor('drawing', { endsWithRefusal: true, isMeantOnce: true })

/** How much the clocks of phone and service may differ, in milliseconds. Every drawing takes longer than that. */
const CLOCK_SLACK = 5000

const lostDrawings = createLostOrders(
  drawings,
  async () => (await fetchImageTasks(0)).items,
  ({ key, at }, { prompt, createTime }) => prompt === key && createTime.getTime() > at - CLOCK_SLACK,
)

/** The drawing that was unfinished when the user left. The next visit shows it, even if it has ended by then. */
let leftId: string | undefined

/** The drawing that the user is waiting for. There is only one at a time, and the service lists it in the history. */
export function createDrawing(page: Pick<Page, 'alive' | 'onClose'>) {
  const paid = createPaidTask<ImageTask>(page, {
    outbox: drawings,
    place: '',
    unheard: '图片没有开始生成',
    every: 3000,
    load: async (running) =>
      running
        ? fetchImageTask(running.id)
        : (await fetchImageTasks(0)).items.find((task) => isTaskActive(task) || task.id === leftId),
    onEnd: ({ status }) => status === 'succeeded' && haptic('medium'),
  })
  void paid.refresh()
  page.onClose(() => {
    const { value: task } = paid.state.get()
    leftId = task && isTaskActive(task) ? task.id : undefined
  })

  /**
   * Finds and shows pictures that were drawn although the answer got lost. Otherwise, users would only get their text
   * back, and pay for it again.
   */
  async function findDrawn(isMeant: (task: ImageTask) => boolean = () => true): Promise<ImageTask | undefined> {
    // not during an order, which may be for the same picture; and if the user has left, the next visit shows it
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

  /**
   * Returns false if an earlier order has become a picture after all. Because its answer got lost, the user may just
   * have changed the text, and doesn't want to pay for both.
   */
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
     * `description` is the text that the user gets back after a failure. It doesn't contain the style. `onTaken` is
     * called when the service has accepted the order, even if the page was closed meanwhile.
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
          if (!page.alive) leftId = answer.task.id
          return answer
        },
      })
    },
    async cancel() {
      const task = paid.state.get().value
      const isCancelled = (now: ImageTask | null) => now?.status === 'cancelled'
      // if the task has started meanwhile, the service refuses with a message
      if (task && isTaskActive(task)) await paid.command('cancel', () => cancelImageTask(task.id), isCancelled)
    },
  }
}
