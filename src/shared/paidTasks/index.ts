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
  /** What is ordered: with the same key it is the same order once more, until the service has answered. */
  readonly key: string
  /** The user's own words, when there are any to lose: a page that opens asks for them with `takeWords`. */
  readonly text?: string
  /** Asks whether to pay. A second tap opens no second question. */
  confirm?(): Promise<boolean>
  send(requestId: string): Promise<Submission<T>>
}

export interface Ordered<T> {
  readonly task: T
  /** "known": the service had it. "found": the order failed, but something runs, and the page follows that now. */
  readonly as: 'new' | 'known' | 'found'
}

interface PaidTaskInputs<T> {
  readonly outbox: FeatureOutbox
  /** What there is one task for, such as an agent; empty when it is the user. */
  readonly place: string
  /** For the notice to somebody who has left, such as "图片没有开始生成". */
  readonly unheard: string
  /** Milliseconds between two looks at a task that runs. */
  readonly every: number
  /** The given task anew while it runs. Without one: what runs in this place, whoever ordered it. */
  load(running: T | undefined): Promise<T | undefined>
  /** Whether the page shows what came of a task already, where it loads the latest result by itself. */
  isShown?(task: T): boolean
  /** A task has ended, also by a cancel, that this page hasn't met as ended: load its result, or say why it has none. */
  onEnd?(task: T): void
  /** A free turn was used, or came back because the task failed. */
  onFreeTurn?(isLeft: boolean): void
}

export interface PaidTask<T> {
  /** The value is null while there is no task. A finished one stays until the next; `busy` is "order" while ordering. */
  readonly state: Watchable<FollowedState<T | null>>
  /** To be called when the page opens, and when the user pulls. */
  refresh(): Promise<void>
  /** Answers nothing when nothing was ordered. Fails when the service says no, or nobody knows: the next try is safe. */
  order(order: TaskOrder<T>): Promise<Ordered<T> | undefined>
  /** Whatever else changes the task and answers it, such as cancelling. */
  command: FollowedRecord<T | null>['command']
  /** The words of `takeLostOrder`. */
  takeWords(): Promise<string | undefined>
  /** For one that the page has found by itself, such as what came of a lost order. */
  show(task: T): void
  /** Puts the finished task away, and it doesn't come back. */
  dismiss(): void
}

/** Something that costs, runs for minutes and is found again: ordered once, paid once, shown once. */
export function createPaidTask<T extends PaidTaskRecord>(
  page: Pick<Page, 'alive' | 'onClose'>,
  { outbox, place, unheard, every, load, isShown = () => false, onEnd, onFreeTurn }: PaidTaskInputs<T>,
): PaidTask<T> {
  /** Ids of tasks that the page has met as ended: the service goes on calling the last one the current one. */
  const ended = new Set<string>()
  /** What had ended before this page opened is no news. */
  let knowsPast = false
  let isOrdering = false

  const followed = followRecord<T | null>(page, {
    async load(known) {
      const found = await load(known && isTaskActive(known) ? known : undefined)
      // a finished picture stays on the page although nothing runs any more
      return found && !ended.has(found.id) ? found : (known ?? null)
    },
    nextLook: (task) => (task && isTaskActive(task) ? every : undefined),
    // "no" may mean that one runs already, but a shortage is the user's to know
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
    // paid, or given back
    void energyOverview.refresh()
    if (task.energyCost < 1) onFreeTurn?.(task.status === 'failed' || task.status === 'cancelled')
    if (isEnd) onEnd?.(task)
  })

  async function submit({ key, text, send }: TaskOrder<T>): Promise<Ordered<T>> {
    // What nobody has answered may be under way, with other words than these.
    const unsure = outbox.state.get().filter((entry) => isLost(entry) && entry.place === place && entry.key !== key)
    // Faster than the first look: a service that guards nothing would make a second one.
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
    // what has ended when the page looks next may have come of this order, though nobody hears its answer
    knowsPast = true
    const { task, alreadyProcessed } = await sendOrder(outbox, { place, key, text }, send, isSeen)
    // something else was ordered in its place
    takeLost(outbox, place)
    return { task, as: alreadyProcessed ? 'known' : 'new' }
  }

  async function pay(order: TaskOrder<T>): Promise<Ordered<T> | undefined> {
    if (order.confirm && !(await order.confirm())) return undefined
    // one may have been found while the question stood open
    if (!page.alive || findActive()) return undefined
    let ordered: Ordered<T> | undefined
    const send = async () => {
      ordered = await submit(order)
      return ordered.task
    }
    // what had ended before this page's first look proves nothing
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
