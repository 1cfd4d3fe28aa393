import { stateHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { tellFailure } from '@/ui/feedback'

export const REPORT_REASONS = [
  { code: 'INAPPROPRIATE_CONTENT', label: '不适宜内容', icon: 'visibility_off' },
  { code: 'VIOLENCE', label: '暴力血腥', icon: 'dangerous' },
  { code: 'ILLEGAL', label: '违法违规', icon: 'gavel' },
  { code: 'HARASSMENT', label: '辱骂骚扰', icon: 'sentiment_very_dissatisfied' },
  { code: 'SPAM', label: '垃圾广告', icon: 'campaign' },
  { code: 'FRAUD', label: '欺诈诱导', icon: 'money_off' },
  { code: 'COPYRIGHT', label: '侵权盗用', icon: 'copyright' },
  { code: 'OTHER', label: '其他问题', icon: 'more_horiz' },
] as const

export type ReportReason = (typeof REPORT_REASONS)[number]['code']

/** Sends the report. `description` is undefined if the user hasn't written any. */
export type SubmitReport = (reasonCode: ReportReason, description: string | undefined) => Promise<unknown>

interface ReportState {
  readonly reason: ReportReason | undefined
  readonly description: string
  readonly submitting: boolean
  readonly error: string | undefined
}

const WORDS = {
  /** The reason "其他问题" needs a description. */
  undescribed: '请补充具体问题',
  failed: '举报提交失败，请稍后重试',
}

/**
 * `reported` identifies the reported content. What the user has filled in is stored under this name until the report has
 * arrived.
 */
export function createReport(reported: string, submit: SubmitReport, { undescribed, failed } = WORDS) {
  const place = `report ${reported}`
  const reasonPlace = `report reason ${reported}`
  const state = stateHolder<ReportState>({
    reason: REPORT_REASONS.find(({ code }) => code === unsavedTexts.read(reasonPlace))?.code,
    description: unsavedTexts.read(place) ?? '',
    submitting: false,
    error: undefined,
  })
  return {
    ...state,
    choose(reason: ReportReason) {
      if (state.get().submitting) return
      haptic('selection')
      state.patch({ reason, error: undefined })
      unsavedTexts.keep(reasonPlace, reason)
    },
    describe(description: string) {
      state.patch({ description })
      unsavedTexts.keep(place, description)
    },
    /** Returns true if the report has arrived. After a failure, the user can send it again. */
    async send(): Promise<boolean> {
      const { reason, submitting } = state.get()
      const description = state.get().description.trim()
      if (submitting) return false
      if (!reason || (reason === 'OTHER' && !description)) {
        state.patch({ error: reason ? undescribed : '请选择举报原因' })
        return false
      }
      haptic('medium')
      state.patch({ submitting: true, error: undefined })
      try {
        await submit(reason, description || undefined)
        unsavedTexts.drop(place)
        unsavedTexts.drop(reasonPlace)
        return true
      } catch (error) {
        state.patch({ submitting: false })
        tellFailure(error, failed, (text) => state.patch({ error: text }))
        return false
      }
    },
  }
}
