/*
 * Runs the step in which a user who has proved their identity binds a phone number before the app
 * opens. It depends on the ticket that `complete` put into the state, and the answer to the
 * binding goes back to `complete`, which finishes the sign-in or starts another step. Most errors
 * keep the user on this form, but a missing ticket or a 401 leads back to the first one.
 */
import { apiErrorTextUnless500, hasCode } from '@/core/api'
import { isBindLimitError } from '@/shared/phoneBinding'
import { isValidSmsCode, normalizePhone } from '@/shared/phoneCodes'
import { showToast } from '@/ui/feedback'
import { bindPhone } from './api'
import type { Completion } from './completion'
import type { SignInDesk } from './signInDesk'
import { noBinding, WRONG_CODE, WRONG_PHONE } from './signInState'

/**
 * The exact sentence counts as a conflict whatever the code is. A shorter match within the text
 * counts only together with a 409.
 */
const isConflict = (error: unknown, text: string): boolean =>
  text === '该手机号已绑定其他账号，请直接用手机号登录' ||
  isBindLimitError(error) ||
  (hasCode(error, 409) && text.includes('已绑定其他账号'))

/** The second form of the page, for accounts without a phone number. They must bind one before the app opens. */
export function createBindingStage({ state, fields, isLoading, attempt, fail }: SignInDesk, { complete }: Completion) {
  /** Returns to the first form and keeps the typed number. */
  function leave(errorText?: string) {
    // Here bindPhone is the typed number and hides the imported request of the same name. If it is
    // empty, the number in the first form stays as it was.
    const { bindPhone } = fields.get()
    if (bindPhone) fields.patch({ phone: bindPhone, code: '' })
    state.patch({ ...noBinding, stage: 'main', status: errorText ? 'failure' : 'idle', errorText })
  }
  return {
    leave,

    async bindPhoneAndSignIn() {
      if (isLoading()) return
      const { bindTicket, bindProof: proof = 'phone' } = state.get()
      if (!bindTicket) return leave('绑定已超时，请重新登录')
      const phone = normalizePhone(fields.get().bindPhone)
      if (!phone) return state.patch({ errorText: WRONG_PHONE })
      const code = fields.get().bindCode.trim()
      if (!isValidSmsCode(code)) return state.patch({ errorText: WRONG_CODE })
      await attempt(
        async () => {
          const answer = await bindPhone(bindTicket, phone, code)
          // `complete` returns false if the page is gone or another step follows, and then success
          // must not be announced yet.
          if (await complete(answer, { nextRoute: '/guide', proof })) showToast('绑定成功！')
        },
        (error) => {
          const text = apiErrorTextUnless500(error, '绑定失败，请稍后重试')
          // Checked before fail, because a 401 ends this step and a corrected number or code would
          // not help.
          if (hasCode(error, 401)) return leave(text)
          fail(text)
          if (isConflict(error, text)) state.patch({ conflictPhone: phone })
        },
      )
    },
  }
}
