import { poller } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { savePictureToLibrary } from '@/features/making/materials'
import { energyOverview } from '@/shared/energy'
import { changeSurely } from '@/shared/outbox'
import { isTaskActive } from '@/shared/paidTasks'
import { showSnack, tellFailure } from '@/ui/feedback'
import { cancelImageTask, fetchImageTask, fetchImageTasks } from './api'
import type { ImageTask } from './imageTask'

const FAILED = '生成记录加载失败，请稍后重试'

/** All of the user's drawings. Unfinished ones are updated regularly. */
export function createDrawingHistory(page: Pick<Page, 'onClose'>) {
  const list = pagedHolder({ load: fetchImageTasks, keyOf: ({ id }: ImageTask) => id })
  const busy = stateHolder<ReadonlySet<string>>(new Set())

  const looks = poller(page, {
    every: 4000,
    followApp: true,
    async tick() {
      const active = list.state.get().items.filter(isTaskActive)
      // tasks that can't be loaded are requested again the next time
      const answers = await Promise.allSettled(active.map(({ id }) => fetchImageTask(id)))
      const fresh = new Map(
        answers.flatMap((answer, place) => (answer.status === 'fulfilled' ? [[active[place], answer.value]] : [])),
      )
      // tasks that were cancelled or reloaded meanwhile are newer than this answer
      await list.edit((tasks) => tasks.map((task) => fresh.get(task) ?? task))
      if ([...fresh.values()].some(({ isRefunded }) => isRefunded)) void energyOverview.refresh()
    },
  })
  list.state.watch(({ items }) => (items.some(isTaskActive) ? looks.start() : looks.stop()))

  async function work(id: string, action: () => Promise<void>) {
    if (busy.get().has(id)) return
    busy.set((ids) => new Set(ids).add(id))
    try {
      await action()
    } catch (error) {
      tellFailure(error, FAILED)
      // the task may have ended meanwhile
      void list.renew({ whole: true, quietly: true })
    } finally {
      busy.set((ids) => new Set([...ids].filter((other) => other !== id)))
    }
  }
  return {
    ...list,
    /** Ids of the drawings that are being cancelled or saved. */
    busy: busy as Watchable<ReadonlySet<string>>,
    cancel: ({ id }: ImageTask) =>
      work(id, async () => {
        const look = async () => {
          const task = await fetchImageTask(id)
          return task.status === 'cancelled' && task
        }
        const cancelled = await changeSurely(() => cancelImageTask(id), look)
        await list.edit((tasks) => tasks.map((task) => (task.id === id ? cancelled : task)))
        void energyOverview.refresh()
      }),
    save: ({ id, imageUrl }: ImageTask) =>
      work(id, async () => {
        await savePictureToLibrary(imageUrl)
        showSnack('已保存到素材库')
      }),
  }
}
