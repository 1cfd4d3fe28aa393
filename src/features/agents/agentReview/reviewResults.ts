import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { createRepeatable } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showSnack, tellFailure } from '@/ui/feedback'
import { fetchReviewRecords, submitAppeal } from './api'
import type { ReviewRecord } from './reviewRecords'

/** Where a reason that hasn't reached the service yet is kept. */
export const appealPlace = (agentId: string) => `appeal ${agentId}`

/** Why reviews have turned an agent down, and the author's way to ask for another look. */
export function createReviewResults(agentId: string) {
  const records = asyncHolder<readonly ReviewRecord[]>(() => fetchReviewRecords(agentId))
  const submitting = stateHolder(false)
  const appeals = createRepeatable<unknown>()
  void records.refresh()
  return {
    records,
    submitting: submitting as Watchable<boolean>,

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
        unsavedTexts.drop(appealPlace(agentId))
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
