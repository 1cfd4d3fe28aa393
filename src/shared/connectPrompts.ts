import { prompts } from '@/core/prompts'
import { tellFailure } from '@/ui/feedback'

/**
 * Gives core the dialogs that any answer of the service can demand. The app calls it once, before the first request.
 * They are rare, so they load when the first one is due.
 */
export function connectPrompts() {
  prompts.bindPhone = async (message) => {
    try {
      const { showPhoneBindingPrompt } = await import('./phoneBinding')
      await showPhoneBindingPrompt(message)
    } catch (error) {
      console.warn(`[绑定手机号] 弹出提示失败: ${error instanceof Error ? error.name : typeof error}`)
      tellFailure(error, message)
    }
  }
  const loadPresenter = async () => (await import('./accountWarnings/warningSheets')).warningPresenter
  prompts.restriction = (restriction) =>
    loadPresenter().then(
      (presenter) => presenter.presentRestriction(restriction),
      (error) => {
        console.warn('[处罚提示] 展示失败:', error)
        tellFailure(error, restriction.message)
      },
    )
  prompts.safety = (notice) =>
    loadPresenter().then(
      (presenter) => presenter.presentSafetyNotice(notice),
      (error) => console.warn('[安全提示] 展示失败:', error),
    )
}
