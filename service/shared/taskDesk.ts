import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import { daysBefore } from '../world/daysBefore'
import type { Asset } from '../world/purse'
import type { Person } from '../world/records'

export interface DeskTask<D> {
  readonly id: string
  readonly owner: Person
  /** What the task is for, such as an agent's id. Empty if it is for the person. */
  readonly place: string
  readonly details: D
  readonly cost: number
  readonly createdAt: number
  /** Decided at the start, so that the result never changes. */
  readonly willFail: boolean
  isCancelled?: boolean
  isRefunded?: boolean
}

interface DeskRules<D> {
  /** The reason in the person's ledger. */
  readonly reason: string
  readonly asset?: Asset
  /** How long a task takes, in milliseconds. */
  readonly takes?: number
  fails?(details: D): boolean
  /** Called when a task has failed or was cancelled, after its price was returned. */
  onRefund?(task: DeskTask<D>): void
}

const QUEUED = 2000

/**
 * Manages tasks that cost something and take a while. Their status depends on the time, and failed ones are refunded.
 */
export function openTaskDesk<D>(
  { state, now }: Pick<Service, 'state' | 'now'>,
  { reason, asset = 'energy', takes = 10_000, fails = () => false, onRefund }: DeskRules<D>,
) {
  /** Newest first. */
  const tasks: DeskTask<D>[] = []

  function statusOf(task: DeskTask<D>) {
    const age = now() - task.createdAt
    const status = task.isCancelled
      ? 'CANCELLED'
      : age < QUEUED
        ? 'QUEUED'
        : age < takes
          ? 'RUNNING'
          : task.willFail
            ? 'FAILED'
            : 'SUCCEEDED'
    if ((status === 'CANCELLED' || status === 'FAILED') && !task.isRefunded) {
      task.isRefunded = true
      task.owner.purse.book(asset, task.cost, `${reason}退款`)
      onRefund?.(task)
    }
    return status
  }
  const isActive = (task: DeskTask<D>) => ['QUEUED', 'RUNNING'].includes(statusOf(task))
  const listOf = (owner: Person, place?: string) =>
    tasks.filter((task) => task.owner === owner && (place === undefined || task.place === place))

  return {
    statusOf,
    isActive,
    /** The person's tasks, newest first. */
    listOf,
    /** Takes the price and begins the task. Refuses the request if the person has too little. */
    order(owner: Person, place: string, details: D, cost: number): DeskTask<D> {
      owner.purse.pay(asset, cost, reason)
      const task = { id: state.nextId(), owner, place, details, cost, createdAt: now(), willFail: fails(details) }
      tasks.unshift(task)
      return task
    },
    /** Adds a task from before the stand-in was started. Add the latest one last. */
    addPast(owner: Person, place: string, details: D, cost: number, daysAgo: number) {
      const createdAt = daysBefore(now(), daysAgo, `${reason} ${place}`)
      const willFail = fails(details)
      const task = { id: state.nextId(), owner, place, details, cost, createdAt, willFail, isRefunded: willFail }
      tasks.unshift(task)
      if (cost > 0) owner.purse.remember(asset, -cost, reason, createdAt)
      if (willFail && cost > 0) owner.purse.remember(asset, cost, `${reason}退款`, createdAt + takes)
      if (willFail) onRefund?.(task)
    },
    find(owner: Person, id: string | undefined): DeskTask<D> {
      const task = tasks.find((one) => one.owner === owner && one.id === id)
      if (!task) throw refuse(404, '任务不存在')
      return task
    },
    cancel(task: DeskTask<D>) {
      if (statusOf(task) !== 'QUEUED') throw refuse(400, '任务已经开始，不能取消')
      task.isCancelled = true
    },
    /** The fields that all kinds of tasks have. */
    describe: (task: DeskTask<D>) => ({
      id: task.id,
      status: statusOf(task),
      energyCost: task.cost,
      energyStatus: task.isRefunded ? 'REFUNDED' : isActive(task) ? 'FROZEN' : 'SETTLED',
      errorMessage: null,
      createTime: writeChinaTime(task.createdAt),
    }),
  }
}
