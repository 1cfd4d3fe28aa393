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
  /** True while the agent is being asked for its phone. */
  readonly asking: Watchable<boolean>
  refresh(): Promise<void>
  /** Asks the agent for its phone. Rejects if the request fails. */
  askForPhone(): Promise<void>
  /**
   * Orders a new report. A repeat after a lost answer doesn't order a second one. Returns the updated app, or undefined
   * if something else is being ordered or the page was closed. Rejects if the service refuses, or if the outcome is
   * unknown.
   */
  check(item: CheckupItem): Promise<CheckupItem | undefined>
  /**
   * Returns true if the newest report was ordered by a request whose answer got lost. Then show that report instead of
   * ordering another one. Returns true only once for each report.
   */
  isUnheard(item: CheckupItem): Promise<boolean>
}

/**
 * Several reports can be written at the same time, and only the catalogue shows their progress. So this follows the
 * catalogue instead of single tasks.
 */
export function createCheckup(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>, agentId: string): Checkup {
  const catalog = followRecord<CheckupCatalog>(page, {
    load: () => fetchCatalog(agentId),
    nextLook({ items, unlock }) {
      // when the user returns to the page, it loads the catalogue anyway
      if (!page.isCurrent()) return undefined
      if (items.some(({ isPending }) => isPending)) return WHILE_PENDING
      // when the agent takes its phone back, it may say something else
      const left = unlock.openUntil - Date.now()
      return left > 0 ? left : undefined
    },
  })
  const asking = stateHolder(false)
  const find = (type: string) => catalog.state.get().value?.items.find((item) => item.type === type)

  /** Returns the newest catalogue with the given changes. */
  const amend = (change: Partial<CheckupCatalog>): CheckupCatalog => ({
    ...(catalog.state.get().value as CheckupCatalog),
    ...change,
  })

  /** `price` is the one that the user has confirmed. The catalogue may contain a new one by now. */
  const order = async (before: CheckupItem, price: number) => {
    let isKnown = false
    const send = async (requestId: string) => {
      const answer = await submitCheckup(agentId, { type: before.type, requiredEnergy: price }, requestId)
      isKnown = answer.alreadyProcessed === true
      return answer
    }
    // a repeat can return an earlier order whose report is already on the page, or which has failed
    const isSeen = ({ status, reportId }: CheckupTask) =>
      isKnown && (status === 'failed' || reportId === before.latestReportId)
    const details = { before: before.latestReportId }
    const answer = await sendOrder(checkups, { place: agentId, key: before.type, details }, send, isSeen)
    // the new order has failed at once, so there is nothing to follow
    if (answer.task.status === 'failed') throw new ApiException('生成失败，能量已退回')
    return answer
  }

  /**
   * The order is paid, so add it to the catalogue. Then the page shows it even if the catalogue can't be loaded again.
   */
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
      // A new report has arrived while the user was being asked. It may be from an order whose answer got lost.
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

/** Call this when the catalogue shows the result of a lost order. The next order for the app is then a new one. */
async function forgetLostOrder(place: string, key: string) {
  const lost = findLostOrder(place, key)
  if (lost) await checkups.settle(lost.id)
}
