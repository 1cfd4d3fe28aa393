import { ApiException } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { energyOverview } from '@/shared/energy'
import { type FollowedState, followRecord } from '@/shared/followRecord'
import { changeSurely, isRefusal, outboxFor, tellUnheardRefusal } from '@/shared/outbox'
import { isTaskActive, sendOrder } from '@/shared/paidTasks'
import { askToUnlock, type CheckupSubmission, fetchCatalog, submitCheckup } from './api'
import type { CheckupCatalog, CheckupItem, CheckupTask, UnlockState } from './records'

const checkups = outboxFor('checkup', { endsWithRefusal: true, isMeantOnce: true })

const WHILE_PENDING = 3000

export interface Checkup {
  readonly state: Watchable<FollowedState<CheckupCatalog>>
  /** The request for the phone runs. */
  readonly asking: Watchable<boolean>
  refresh(): Promise<void>
  /** Asks the agent for its phone; fails when nobody could be asked. */
  askForPhone(): Promise<void>
  /**
   * Orders a new report, once however often it takes to get through. Answers the app as it is then, nothing when
   * something else is being ordered; fails when the service says no, or nobody knows: the next try is safe.
   */
  check(item: CheckupItem): Promise<CheckupItem | undefined>
  /**
   * Whether the app's newest report came of an order whose answer got lost: it is to be shown then instead of paying for
   * another one. True only once.
   */
  isUnheard(item: CheckupItem): Promise<boolean>
}

/** Several apps may be checked at once, and only the catalogue tells how far they are: so it is what is followed. */
export function createCheckup(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>, agentId: string): Checkup {
  const catalog = followRecord<CheckupCatalog>(page, {
    load: () => fetchCatalog(agentId),
    // whoever comes back to the page loads it anyway
    nextLook: ({ items }) => (page.isCurrent() && items.some(({ isPending }) => isPending) ? WHILE_PENDING : undefined),
  })
  const asking = stateHolder(false)
  const find = (type: string) => catalog.state.get().value?.items.find((item) => item.type === type)

  /** What the service has said meanwhile stays: only the given fields are newer. */
  const amend = (change: Partial<CheckupCatalog>): CheckupCatalog => ({
    ...(catalog.state.get().value as CheckupCatalog),
    ...change,
  })

  /** `price` is what the user has agreed to: the catalogue may name a new one by now. */
  const order = async (before: CheckupItem, price: number) => {
    let isKnown = false
    const send = async (requestId: string) => {
      const answer = await submitCheckup(agentId, { type: before.type, requiredEnergy: price }, requestId)
      isKnown = answer.alreadyProcessed === true
      return answer
    }
    // the answer to an order that got lost: its result is on the page already, or there will never be one
    const isSeen = ({ status, reportId }: CheckupTask) =>
      isKnown && (status === 'failed' || reportId === before.latestReportId)
    const details = { before: before.latestReportId }
    const answer = await sendOrder(checkups, { place: agentId, key: before.type, details }, send, isSeen)
    // at once, and nothing is left to follow
    if (answer.task.status === 'failed') throw new ApiException('生成失败，能量已退回')
    return answer
  }

  /** It is paid by now: a catalogue that can't be loaded must neither look like a failure nor offer it again. */
  const noteTask = ({ type }: CheckupItem, { task, remainingEnergy }: CheckupSubmission) =>
    amend({
      energy: remainingEnergy ?? amend({}).energy,
      items: amend({}).items.map((item) =>
        item.type === type
          ? { ...item, isPending: isTaskActive(task), latestReportId: task.reportId || item.latestReportId }
          : item,
      ),
    })

  return {
    state: catalog.state,
    asking,
    refresh: catalog.refresh,

    async askForPhone() {
      if (asking.get()) return
      asking.set(true)
      const look = async (): Promise<UnlockState | undefined> => {
        const { unlock } = await fetchCatalog(agentId)
        return Math.max(unlock.openUntil, unlock.mayAskFrom) > Date.now() ? unlock : undefined
      }
      try {
        const unlock = await changeSurely(() => askToUnlock(agentId), look)
        if (catalog.state.get().value) catalog.set(amend({ unlock }))
        if (unlock.openUntil > Date.now()) void catalog.refresh()
      } finally {
        asking.set(false)
      }
    },

    async isUnheard({ type, latestReportId }) {
      await checkups.ready()
      const lost = findLostOrder(agentId, type)
      if (!lost || lost.state === 'sending' || (lost.details.before ?? latestReportId) === latestReportId) return false
      await checkups.settle(lost.id)
      return true
    },

    async check(item) {
      const before = find(item.type)
      if (!before || before.isPending) return before
      // it came while the question stood open, and may be that of a lost order
      if (before.latestReportId !== item.latestReportId) {
        await forgetLostOrder(agentId, item.type)
        return before
      }
      const isDone = () => {
        const now = find(item.type)
        return now !== undefined && (now.isPending || now.latestReportId !== before.latestReportId)
      }
      let isAnswered = false
      try {
        const answer = await catalog.command(
          item.type,
          async () => {
            const answer = await order(before, item.requiredEnergy)
            isAnswered = true
            return noteTask(before, answer)
          },
          isDone,
        )
        if (!page.alive || !answer) return undefined
        if (!isAnswered) await forgetLostOrder(agentId, item.type)
        void catalog.refresh()
        return find(item.type)
      } catch (error) {
        if (page.alive) throw error
        const reason = error instanceof Error ? error.message : ''
        if (isRefusal(error)) tellUnheardRefusal({ text: '', reason }, '查岗没有开始')
        return undefined
      } finally {
        void energyOverview.refresh()
      }
    },
  }
}

const findLostOrder = (place: string, key: string) =>
  checkups.state.get().find((entry) => entry.place === place && entry.key === key && entry.state !== 'refused')

/** The catalogue shows what came of it: the same once more is a new order. */
async function forgetLostOrder(place: string, key: string) {
  const lost = findLostOrder(place, key)
  if (lost) await checkups.settle(lost.id)
}
