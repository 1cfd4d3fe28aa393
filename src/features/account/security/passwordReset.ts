import { isAccountChoiceExpired, type PendingAccountChoice } from '@/core/accounts'
import { UnclearAnswerError } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import type { openAccountPicker } from '@/features/account/accountPicker'
import { isRefusal } from '@/shared/outbox'
import { isMainlandPhone, withoutBlanks } from '@/shared/phoneCodes'
import { hideSnack, showSnack } from '@/ui/feedback'
import { resetPasswordBySms, selectResetAccount } from './api'
import { type CodeAndPassword, createPasswordComplaint, UNCLEAR_PASSWORD, validateSetPasswordForm } from './newPassword'
import { sendCodeToTypedPhone, WRONG_PHONE } from './typedPhone'

interface ResetForm extends CodeAndPassword {
  readonly phone: string
}

const validateResetForm = (form: ResetForm) =>
  isMainlandPhone(form.phone) ? validateSetPasswordForm(form) : WRONG_PHONE

export interface PasswordResetTools {
  pickAccount: typeof openAccountPicker
  /** Says that the password was changed, and leads to the sign-in page. */
  tellDone(message: string): Promise<unknown>
}

const emptyForm = { phone: '', code: '', password: '', confirmation: '', saving: false }

/** Replaces a forgotten password with a texted code. The number can have several accounts. */
export function createPasswordReset(page: Pick<Page, 'alive'>, phone: string, tools: PasswordResetTools) {
  const state = stateHolder({ ...emptyForm, phone })
  const complain = createPasswordComplaint('重设失败，请稍后重试')
  /**
   * The service accepts a code only once. If the user closes the account picker, the next try opens it again with this.
   */
  let pending: { choice: PendingAccountChoice; key: string } | undefined

  async function requestReset(key: string, { phone, code, password }: ResetForm) {
    if (pending?.key === key && isAccountChoiceExpired(pending.choice)) pending = undefined
    if (pending?.key === key) return pending.choice
    const choice = await resetPasswordBySms(withoutBlanks(phone), code.trim(), password)
    if (choice) pending = { choice, key }
    return choice
  }

  async function pickAccount(choice: PendingAccountChoice, password: string) {
    const result = await tools.pickAccount(choice, async (account) => {
      try {
        await selectResetAccount(choice.selectTicket, account.userId, password)
      } catch (error) {
        throw isRefusal(error) ? error : new UnclearAnswerError(UNCLEAR_PASSWORD)
      }
      return account
    })
    if (!page.alive || !result) return
    pending = undefined
    if (result.expired) {
      state.patch({ code: '' })
      return showSnack(result.isUnheard ? UNCLEAR_PASSWORD : '选择账号超时了，请重新获取验证码')
    }
    const name = result.value.userName.trim() || '未命名账号'
    await tools.tellDone(
      `「${name}」的密码已经改好。用「手机号 + 新密码」登录时，这个手机号下有多个账号，选「${name}」就行。为了安全，这个账号在其他设备上的登录都已失效。`,
    )
  }

  return {
    state,
    edit: (change: Partial<ResetForm>) => state.patch(change),
    sendCode: () => sendCodeToTypedPhone(state.get().phone),

    async submit() {
      const { saving, ...form } = state.get()
      if (saving) return
      const complaint = validateResetForm(form)
      if (complaint) return showSnack(complaint)
      hideSnack()
      state.patch({ saving: true })
      try {
        const choice = await requestReset(`${withoutBlanks(form.phone)}\0${form.code.trim()}`, form)
        if (!page.alive) return
        state.patch({ saving: false })
        if (choice) await pickAccount(choice, form.password)
        else
          await tools.tellDone('以后可以用「手机号 + 新密码」或原来的账号名登录。为了安全，其他设备上的登录都已失效。')
      } catch (error) {
        if (page.alive) complain(error, form.code.trim())
      } finally {
        state.patch({ saving: false })
      }
    },
  }
}
