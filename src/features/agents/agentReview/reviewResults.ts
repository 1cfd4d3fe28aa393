import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { createRepeatable } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { fetchReviewRecords, submitAppeal } from './api'
import type { ReviewRecord } from './reviewRecords'

/** Reasons that haven't reached the service yet, by agent: they outlive a failure and the page. */
const drafts = perUser(() => {
  const state = stateHolder<ReadonlyMap<string, string>>(new Map())
  return { state, put: (agentId: string, reason: string) => state.set((all) => new Map(all).set(agentId, reason)) }
})

/** Why reviews have turned an agent down, and the author's way to ask for another look. */
export function createReviewResults(agentId: string) {
  const records = asyncHolder<readonly ReviewRecord[]>(() => fetchReviewRecords(agentId))
  const submitting = stateHolder(false)
  const appeals = createRepeatable<unknown>()
  void records.refresh()
  return {
    records,
    submitting: submitting as Watchable<boolean>,
    recallReason: () => drafts.state.get().get(agentId) ?? '',
    keepReason: (reason: string) => drafts.put(agentId, reason),

    /** True once the service has taken it: what can still fail then is no reason to ask twice. */
    async appeal(reason: string): Promise<boolean> {
      if (submitting.get() || !reason.trim()) return false
      submitting.set(true)
      const words = reason.trim()
      const countIn = (known: readonly ReviewRecord[] = []) => known.filter(({ appeal }) => appeal === words).length
      const before = countIn(records.state.get().value)
      try {
        await appeals.run(
          words,
          () => submitAppeal(agentId, words),
          async () => countIn(await fetchReviewRecords(agentId)) > before,
        )
        drafts.put(agentId, '')
        showSnack('已提交人工复审，审核员处理后会通过系统通知告诉你结果')
        return true
      } catch (error) {
        tellFailure(error, '提交失败，请稍后重试')
        return false
      } finally {
        submitting.set(false)
      }
    },
  }
}
