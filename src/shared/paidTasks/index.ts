import { hasCode } from '@/core/api'
import type { Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { energyOverview } from '../energy'
import { type FollowedRecord, type FollowedState, followRecord } from '../followRecord'
import { awaitLanding, type FeatureOutbox, isLost, isRefusal, tellUnheardRefusal } from '../outbox'
import { isTaskActive, type PaidTaskRecord, type Submission, sendOrder, takeLost, takeLostOrder } from './orders'

export { createLostOrders } from './lostOrders'
export {
  askSubmission,
  isTaskActive,
  type PaidTaskRecord,
  readTaskStatus,
  type Submission,
  sendOrder,
  type TaskStatus,
  takeLostOrder,
} from './orders'

export interface TaskOrder<T> {
  /** What is ordered. Until the service has answered, an order with the same key is a repeat. */
  readonly key: string
  /** Text that the user has written. After a failed order, the next opening of the page gets it from `takeWords`. */
  readonly text?: string
  /** Asks the user whether to pay. A second tap doesn't ask again. */
  confirm?(): Promise<boolean>
  send(requestId: string): Promise<Submission<T>>
}

export interface Ordered<T> {
  readonly task: T
  /**
   * "known": the service already had this order. "found": the order failed, but the page now follows a running task.
   */
  readonly as: 'new' | 'known' | 'found'
}

interface PaidTaskInputs<T> {
  readonly outbox: FeatureOutbox
  /** What the task belongs to, for example an agent's id; empty for the user. Only one task runs in each place. */
  readonly place: string
  /** The notice after a refusal if the user has left the page, such as "图片没有开始生成". */
  readonly unheard: string
  /** How often a running task is loaded, in milliseconds. */
  readonly every: number
  /** Loads the running task again. Without one it loads the task that is running in this place, from any device. */
  load(running: T | undefined): Promise<T | undefined>
  /** Whether the page already shows the task's result, for pages that load the latest result themselves. */
  isShown?(task: T): boolean
  /** Called once when a task has ended or was cancelled: load its result, or say why there is none. */
  onEnd?(task: T): void
  /** Called when a free turn was used, or given back because the task has failed. */
  onFreeTurn?(isLeft: boolean): void
}

export interface PaidTask<T> {
  /** The value is null if there is no task. A finished one stays until the next. `busy` is "order" during an order. */
  readonly state: Watchable<FollowedState<T | null>>
  /** Call this when the page opens, and when the user pulls to refresh. */
  refresh(): Promise<void>
  /** Returns undefined if nothing was ordered. Fails after a refusal or a lost answer; then it is safe to try again. */
  order(order: TaskOrder<T>): Promise<Ordered<T> | undefined>
  /** For other requests that change the task and return it, such as cancelling. */
  command: FollowedRecord<T | null>['command']
  /** Returns the text of an order that was refused or got lost. */
  takeWords(): Promise<string | undefined>
  /** Shows a task that the page has found itself, for example the result of a lost order. */
  show(task: T): void
  /** Removes the finished task from the page for good. */
  dismiss(): void
}

/** Paid work that takes minutes: it is ordered once, paid once, and found again when the page is opened later. */
export function createPaidTask<T extends PaidTaskRecord>(
  page: Pick<Page, 'alive' | 'onClose'>,
  { outbox, place, unheard, every, load, isShown = () => false, onEnd, onFreeTurn }: PaidTaskInputs<T>,
): PaidTask<T> {
  /** Ids of tasks whose end was noticed, because the service still returns the last one as the current one. */
  const ended = new Set<string>()
  /** False until the first load: tasks that had ended before the page was opened aren't reported. */
  let knowsPast = false
  let isOrdering = false

  const followed = followRecord<T | null>(page, {
    async load(known) {
      const found = await load(known && isTaskActive(known) ? known : undefined)
      // a finished picture stays on the page although nothing runs any more
      return found && !ended.has(found.id) ? found : (known ?? null)
    },
    nextLook: (task) => (task && isTaskActive(task) ? every : undefined),
    // A refusal may mean that a task is already running, so look first. Only a lack of energy is reported at once.
    isDoubtful: (error) => !hasCode(error, 40201),
  })
  const findActive = () => {
    const task = followed.state.get().value
    return task && isTaskActive(task) ? task : undefined
  }

  let last: T | null | undefined
  followed.state.watch(({ value: task }) => {
    if (task === last || task === undefined) return
    const isNew = task?.id !== last?.id
    const wasActive = !isNew && last && isTaskActive(last)
    last = task
    const isPast = !knowsPast
    knowsPast = true
    if (!task) return
    const isEnd = !isTaskActive(task) && (isNew || wasActive)
    if (isEnd) ended.add(task.id)
    if ((!isNew && !isEnd) || (isPast && isEnd)) return
    // energy was paid or given back
    void energyOverview.refresh()
    if (task.energyCost < 1) onFreeTurn?.(task.status === 'failed' || task.status === 'cancelled')
    if (isEnd) onEnd?.(task)
  })

  async function submit({ key, text, send }: TaskOrder<T>): Promise<Ordered<T>> {
    // an earlier order with another text may be running although its answer got lost
    const unsure = outbox.state.get().filter((entry) => isLost(entry) && entry.place === place && entry.key !== key)
    // if the first load hasn't ended, look now, because the service might start a second task
    if (!knowsPast || unsure.length > 0) {
      const look = () => load(undefined).catch(() => undefined)
      let found = await look()
      if (!found && unsure.length > 0) {
        await awaitLanding(unsure)
        found = await look()
      }
      if (found && isTaskActive(found)) return { task: found, as: 'found' }
      if (found) ended.add(found.id)
    }
    const isSeen = (task: T) => ended.has(task.id) || isShown(task)
    // from now on, an ended task may be the result of this order, even if its answer gets lost
    knowsPast = true
    const { task, alreadyProcessed } = await sendOrder(outbox, { place, key, text }, send, isSeen)
    // the texts of earlier orders aren't needed any more
    takeLost(outbox, place)
    return { task, as: alreadyProcessed ? 'known' : 'new' }
  }

  async function pay(order: TaskOrder<T>): Promise<Ordered<T> | undefined> {
    if (order.confirm && !(await order.confirm())) return undefined
    // a running task may have been found while the dialog was open
    if (!page.alive || findActive()) return undefined
    let ordered: Ordered<T> | undefined
    const send = async () => {
      ordered = await submit(order)
      return ordered.task
    }
    // a task that had already ended at the first load isn't the result of this order
    const isFound = (now: T | null, before: T | null | undefined) =>
      now !== null && now.id !== before?.id && (isTaskActive(now) || before !== undefined)
    try {
      const task = await followed.command('order', send, isFound)
      if (!page.alive) void energyOverview.refresh()
      if (!task || ordered) return page.alive ? ordered : undefined
      const lost = outbox.state.get().find((entry) => entry.place === place && entry.key === order.key)
      if (lost) await outbox.settle(lost.id)
      return { task, as: 'found' }
    } catch (error) {
      if (page.alive) throw error
      const reason = error instanceof Error ? error.message : ''
      if (isRefusal(error)) tellUnheardRefusal({ text: order.text ?? '', reason }, unheard)
      return undefined
    }
  }

  return {
    state: followed.state,
    refresh: followed.refresh,
    command: followed.command,
    async order(order) {
      if (isOrdering || findActive()) return undefined
      isOrdering = true
      try {
        return await pay(order)
      } finally {
        isOrdering = false
      }
    },
    takeWords: async () => (await takeLostOrder(outbox, place))?.text,
    show: followed.set,
    dismiss: () => followed.set(null),
  }
}
