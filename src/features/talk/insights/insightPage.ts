import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { outboxFor } from '@/shared/outbox'
import { createPaidTask, isTaskActive, type Ordered } from '@/shared/paidTasks'
import { aiPricing, copyPricingWith, loadBillingConfig } from '@/shared/pricing'
import type { InsightFeature } from '@/shared/records/kinds'
import { showToast } from '@/ui/feedback'
import {
  fetchCurrentInsightTask,
  fetchInsightResult,
  fetchInsightTask,
  fetchLatestInsight,
  submitInsightTask,
} from './api'
import { FEATURE_WORDS, type InsightResult, type InsightTask, insightFailureText } from './insight'

const insights = outboxFor('insight', { endsWithRefusal: true })

const ORDERED: Record<Ordered<InsightTask>['as'], string> = {
  new: '已放到后台生成，完成后会通知你',
  known: '已有任务正在后台生成，请稍后查看',
  found: '已找到正在生成的任务',
}

/** What went wrong, and what "重试" does about it. */
export interface InsightTrouble {
  readonly text: string
  /** A finished piece that couldn't be read is paid already: it is read again, not written anew. */
  readonly unreadId?: string
}

interface InsightInputs {
  readonly agentId: string
  readonly feature: InsightFeature
  /** A certain piece in place of the latest one. */
  readonly resultId: string
  /** Tells the price and asks. */
  confirm(): Promise<boolean>
}

/** What an agent has written about the user, and the writing of the next piece. */
export function createInsightPage(
  page: Pick<Page, 'alive' | 'onClose'>,
  { agentId, feature, resultId, confirm }: InsightInputs,
) {
  const { title, noun } = FEATURE_WORDS[feature]
  let wantedId = resultId.trim()
  const result = asyncHolder(() => (wantedId ? fetchInsightResult(wantedId) : fetchLatestInsight(agentId, feature)))
  const trouble = stateHolder<InsightTrouble | undefined>(undefined)
  const isReading = stateHolder(false)
  /** Price, piece and task have been asked for: before that a button would name a wrong price. */
  const isReady = stateHolder(false)

  /** The piece that was written last. */
  async function readNew(id: string) {
    isReading.set(true)
    try {
      const written = id ? await fetchInsightResult(id) : await fetchLatestInsight(agentId, feature)
      if (!page.alive || !written) return
      wantedId = written.id
      result.set(written)
      paid.dismiss()
      trouble.set(undefined)
      showToast(`${noun}已经生成完成`)
    } catch (error) {
      trouble.set({ text: apiErrorTextOr(error, '内容读取失败，请下拉刷新'), unreadId: id })
    } finally {
      isReading.set(false)
    }
  }
  const paid = createPaidTask<InsightTask>(page, {
    outbox: insights,
    place: `${agentId} ${feature}`,
    unheard: `${noun}没有开始生成`,
    every: 4000,
    load: (running) => (running ? fetchInsightTask(running.id) : fetchCurrentInsightTask(agentId, feature)),
    isShown: (task) => task.resultId !== '' && task.resultId === result.state.get().value?.id,
    onFreeTurn: (isLeft) => aiPricing.set((prices) => copyPricingWith(prices, { [`${feature}FreeAvailable`]: isLeft })),
    onEnd(task) {
      if (task.status === 'succeeded') void readNew(task.resultId)
      else if (task.status === 'failed') showToast(insightFailureText(feature, task), { long: true })
    },
  })
  // what was lost may have been found
  paid.state.watch(({ value }) => {
    if (value && isTaskActive(value)) trouble.set(undefined)
  })

  async function refresh() {
    await Promise.all([result.refresh(), paid.refresh(), loadBillingConfig()])
    isReady.set(true)
    const task = paid.state.get().value
    const isNewer =
      task?.status === 'succeeded' && task.resultId !== '' && task.resultId !== result.state.get().value?.id
    // it was finished between the two answers
    if (page.alive && !wantedId && isNewer) await result.refresh()
  }

  function noteFailure(error: unknown) {
    if (isFailureTold(error)) return
    const text = apiErrorTextOr(error, '任务提交失败，请稍后重试')
    if (!hasCode(error, 40201)) trouble.set({ text })
    showToast(text, { long: true })
  }
  async function generate(): Promise<void> {
    if (!aiPricing.get()[`${feature}Enabled`]) return showToast(`${title}暂未开放`)
    const ask = async () => {
      if (!(await confirm())) return false
      haptic('medium')
      wantedId = ''
      trouble.set(undefined)
      return true
    }
    try {
      const send = (id: string) => submitInsightTask(agentId, feature, id)
      const ordered = await paid.order({ key: '', confirm: ask, send })
      if (ordered && isTaskActive(ordered.task)) showToast(ORDERED[ordered.as])
    } catch (error) {
      noteFailure(error)
    }
  }
  return {
    result: result.state,
    task: paid.state,
    isReady: isReady as Watchable<boolean>,
    /** A piece is finished and on its way to the page. */
    isReading: isReading as Watchable<boolean>,
    trouble: trouble as Watchable<InsightTrouble | undefined>,
    refresh,
    generate,
    retry: () => {
      const { unreadId } = trouble.get() ?? {}
      return unreadId === undefined ? generate() : readNew(unreadId)
    },
  }
}

export type InsightPageHolder = ReturnType<typeof createInsightPage>

/** An old failure is no news once there is a newer piece. */
export const isFailureShown = (task: InsightTask | null | undefined, result: InsightResult | undefined): boolean =>
  task?.status === 'failed' && (!result || task.createTime > result.createdAt)
