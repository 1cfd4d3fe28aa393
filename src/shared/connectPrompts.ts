import { prompts } from '@/core/prompts'
import { tellFailure } from '@/ui/feedback'

/**
 * Connects the dialogs that any answer of the service can open. The app calls this once, before the first request.
 * Their code is only loaded when it is needed, because they are rare.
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
