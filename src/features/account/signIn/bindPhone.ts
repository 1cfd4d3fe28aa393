/*
 * Holds the state and actions of the form that binds a phone number to the signed-in account.
 * sendCode and submit check the number in the same way and leave their failures in errorText,
 * which the next edit clears. A successful submit first updates the status for the whole app and
 * then closes the page with true, while signOut closes it with false.
 */
import { apiErrorTextUnless500 } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { markPhoneBound } from '@/core/phoneBinding'
import type { AppLocation, Page } from '@/core/router'
import { session } from '@/core/session'
import { changeSurely } from '@/shared/outbox'
import { isBindLimitError } from '@/shared/phoneBinding'
import { fetchPhoneStatus } from '@/shared/phoneBinding/api'
import { isValidSmsCode, normalizePhone, sendLoginSmsCode } from '@/shared/phoneCodes'
import { showToast } from '@/ui/feedback'
import { bindPhoneForCurrentUser } from './api'

export interface BindPhoneTools {
  /** Explains the limit. Returns true if the user wants to try another number. */
  tellLimit(message: string): Promise<boolean>
  open(location: AppLocation): void
}

const firstState = { phone: '', code: '', errorText: undefined as string | undefined, submitting: false }

/** Binds a phone number to the signed-in account. The page then closes with the result true. */
export function createPhoneBinding(page: Pick<Page, 'alive' | 'close'>, forced: boolean, tools: BindPhoneTools) {
  const state = stateHolder(firstState)
  const complain = (errorText: string) => state.patch({ errorText })

  // If the number is not valid, the message is already in errorText, so callers just stop.
  function readPhone() {
    const phone = normalizePhone(state.get().phone)
    if (!phone) complain('请输入正确的手机号')
    return phone
  }

  return {
    state,
    edit: (change: { phone?: string; code?: string }) => state.patch({ ...change, errorText: undefined }),

    // Gives the caller the cooldown, or undefined if no code could be sent.
    async sendCode(): Promise<number | undefined> {
      const phone = readPhone()
      if (!phone) return undefined
      try {
        const cooldown = await sendLoginSmsCode(phone)
        state.patch({ errorText: undefined })
        return cooldown
      } catch (error) {
        complain(apiErrorTextUnless500(error, '验证码发送失败，请稍后再试'))
        return undefined
      }
    },

    /** Returns true if the form was emptied for another number. */
    async submit(): Promise<boolean> {
      // A second tap during the request must not send the same code again.
      if (state.get().submitting) return false
      const phone = readPhone()
      if (!phone) return false
      const code = state.get().code.trim()
      if (!isValidSmsCode(code)) {
        complain('请输入短信验证码')
        return false
      }
      state.patch({ submitting: true, errorText: undefined })
      // Noted before the request, so that a sign-in or sign-out during the wait shows up as a
      // different generation afterwards.
      const asked = session.generation()
      try {
        const bound = await changeSurely(
          () => bindPhoneForCurrentUser(phone, code),
          // the code is used up by now, so a second try would be refused
          async () => {
            const now = await fetchPhoneStatus()
            // Gives the bound number, as the first request does, or a falsy value if nothing is
            // bound.
            return now.bound && now.phone
          },
        )
        // Another user may have signed in meanwhile.
        if (asked === session.generation()) markPhoneBound(bound)
        // The number stays bound even if the user has left the page, so the status is updated
        // before this check. Only the toast and the closing depend on the page.
        if (!page.alive) return false
        showToast(forced ? '绑定成功' : '绑定成功，现在可以聊天和互动了')
        // submitting stays true after success, so another tap while the page closes ends at the
        // first check.
        page.close(true)
        return false
      } catch (error) {
        const message = apiErrorTextUnless500(error, '绑定失败，请稍后重试')
        // Unlocks the form before the limit is explained. If the user doesn't want another number,
        // the typed values and the message remain.
        state.patch({ submitting: false, errorText: message })
        if (!page.alive || !isBindLimitError(error)) return false
        const takesAnother = await tools.tellLimit(message)
        if (takesAnother) state.reset()
        return takesAnother
      }
    },

    async signOut() {
      await session.signOut()
      if (!page.alive) return
      // The false tells whoever opened the page that no number was bound.
      page.close(false)
      tools.open('/loginPage')
    },
  }
}
