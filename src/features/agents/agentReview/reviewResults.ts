/*
 * Holds the state behind the page of rejections: the records, which start loading on creation, and
 * the flag for an appeal in progress. An appeal goes through a repeatable call that gets the
 * trimmed words, the request and a check against freshly fetched records.
 */
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { createRepeatable } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showSnack, tellFailure } from '@/ui/feedback'
import { fetchReviewRecords, submitAppeal } from './api'
import type { ReviewRecord } from './reviewRecords'

/** The key under which a reason is kept until it has been sent. */
export const appealPlace = (agentId: string) => `appeal ${agentId}`

/** The rejections of an agent, and the author's appeal. */
export function createReviewResults(agentId: string) {
  const records = asyncHolder<readonly ReviewRecord[]>(() => fetchReviewRecords(agentId))
  const submitting = stateHolder(false)
  const appeals = createRepeatable<unknown>()
  void records.refresh()
  return {
    records,
    submitting: submitting as Watchable<boolean>,

    /** Returns true when the service has accepted the appeal. */
    async appeal(reason: string): Promise<boolean> {
      if (submitting.get() || !reason.trim()) return false
      submitting.set(true)
      const words = reason.trim()
      // The check compares counts, because the same words may have been sent for an earlier
      // rejection. If one known record already has them, a new fetch must find two.
      const countIn = (known: readonly ReviewRecord[] = []) => known.filter(({ appeal }) => appeal === words).length
      const before = countIn(records.state.get().value)
      try {
        await appeals.run(
          words,
          () => submitAppeal(agentId, words),
          async () => countIn(await fetchReviewRecords(agentId)) > before,
        )
        // The kept text is dropped only after success, so a failed appeal can still be sent again.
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
