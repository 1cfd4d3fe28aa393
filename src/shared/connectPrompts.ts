import { prompts } from '@/core/prompts'
import { noticePresenter } from './notices/noticeSheets'
import { showPhoneBindingPrompt } from './phoneBinding'

/** Gives core the dialogs that any answer of the service can demand. The app calls it once, before the first request. */
export function connectPrompts() {
  prompts.bindPhone = async (message) => {
    try {
      await showPhoneBindingPrompt(message)
    } catch (error) {
      console.warn(`[绑定手机号] 弹出提示失败: ${error instanceof Error ? error.name : typeof error}`)
    }
  }
  prompts.restriction = noticePresenter.presentRestriction
  prompts.safety = noticePresenter.presentSafetyNotice
}
