import type { Page } from '@/core/router'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { outboxFor } from '@/shared/outbox'
import type { Ordered } from '@/shared/paidTasks'
import { createWriting } from '@/shared/paidTasks/writtenPiece'
import { aiPricing } from '@/shared/pricing'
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

const insights = outboxFor('insight', { endsWithRefusal: true, isMeantOnce: true })

const ORDERED: Record<Ordered<InsightTask>['as'], string> = {
  new: '已放到后台生成，完成后会通知你',
  known: '已有任务正在后台生成，请稍后查看',
  found: '已找到正在生成的任务',
}

interface InsightInputs {
  readonly agentId: string
  readonly feature: InsightFeature
  /** The id of the piece to show. If it is empty, the latest one is shown. */
  readonly resultId: string
  confirm(): Promise<boolean>
}

/** Shows what an agent has written about the user, and orders the next piece. */
export function createInsightPage(
  page: Pick<Page, 'alive' | 'onClose'>,
  { agentId, feature, resultId, confirm }: InsightInputs,
) {
  const { title, noun } = FEATURE_WORDS[feature]
  const tellLong = (text: string) => showToast(text, { long: true })
  const writing = createWriting<InsightTask, InsightResult>(page, {
    outbox: insights,
    agentId,
    feature,
    resultId,
    confirm,
    unheard: `${noun}没有开始生成`,
    fetchTask: fetchInsightTask,
    fetchCurrentTask: () => fetchCurrentInsightTask(agentId, feature),
    fetchPiece: fetchInsightResult,
    fetchLatest: () => fetchLatestInsight(agentId, feature),
    submit: (requestId) => submitInsightTask(agentId, feature, requestId),
    onOrdered: (as) => showToast(ORDERED[as]),
    onWritten: () => showToast(`${noun}已经生成完成`),
    onFailed: (task) => tellLong(insightFailureText(feature, task)),
    onRefused: tellLong,
    onShortage: tellEnergyShortage,
  })
  return {
    ...writing,
    async generate() {
      if (aiPricing.get()[`${feature}Enabled`]) await writing.generate()
      else showToast(`${title}暂未开放`)
    },
  }
}

export type InsightPageHolder = ReturnType<typeof createInsightPage>
