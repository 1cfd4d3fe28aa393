import { hasCode, isFailureTold } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { isRefusal } from '@/shared/outbox'
import { mustWaitForSending, showToast } from '@/ui/feedback'
import {
  accountCheckErrorText,
  isPlainAccount,
  readAccountCheckResult,
  readMaskedAccount,
  validateNewPassword,
} from './accountCheckAnswers'
import { changePassword, checkAccount, fetchMaskedAccount, fetchPasswordStatus } from './api'
import { UNCLEAR_PASSWORD } from './newPassword'

export type PasswordChangeStep = 'verifyAccount' | 'resetPassword'

const firstState = {
  step: 'verifyAccount' as PasswordChangeStep,
  loadingAccount: true,
  pageError: undefined as string | undefined,
  checking: false,
  changing: false,
  maskedAccount: '',
  account: '',
  /** The account that has passed the check; empty before. */
  fullAccount: '',
  checkToken: '',
  newPassword: '',
  confirmation: '',
}

export type PasswordChangeState = typeof firstState

type Fields = Pick<PasswordChangeState, 'account' | 'newPassword' | 'confirmation'>

export function canCheckAccount({ loadingAccount, checking, maskedAccount, account }: PasswordChangeState): boolean {
  return !loadingAccount && !checking && maskedAccount !== '' && isPlainAccount(account.trim())
}

export function canChangePassword({ changing, fullAccount, newPassword, confirmation }: PasswordChangeState): boolean {
  const password = newPassword.trim()
  return !changing && fullAccount !== '' && !validateNewPassword(password) && password === confirmation.trim()
}

/** Changes a known password: the user enters the full account name, then the new password twice. */
export function createPasswordChange(page: Pick<Page, 'alive' | 'close'>) {
  const state = stateHolder(firstState)

  const failToLoad = (pageError: string) => state.patch({ loadingAccount: false, pageError })

  async function load() {
    state.patch({ loadingAccount: true, pageError: undefined })
    try {
      const maskedAccount = readMaskedAccount(await fetchMaskedAccount()).trim()
      if (!page.alive) return
      if (maskedAccount) state.patch({ maskedAccount, loadingAccount: false })
      else await sendToOtherPage()
    } catch (error) {
      failToLoad(accountCheckErrorText(error))
    }
  }

  /** Without an account name there is nothing to check, but a phone number allows a texted code instead. */
  async function sendToOtherPage() {
    try {
      const { hasPhone } = await fetchPasswordStatus()
      if (!page.alive) return
      if (hasPhone) router.replace('/setPasswordBySms')
      else failToLoad('你的账号还没有绑定手机号，请先在设置里绑定手机号，再设置登录密码')
    } catch {
      failToLoad('未获取到账户信息')
    }
  }

  const backToCheck = () =>
    state.patch({ step: 'verifyAccount', newPassword: '', confirmation: '', fullAccount: '', checkToken: '' })

  return {
    state,
    load,
    edit: (change: Partial<Fields>) => state.patch(change),

    /** Returns true if the page may be closed. While the password is being changed, the user has to wait. */
    goBack(): boolean {
      if (mustWaitForSending(state.get().changing)) return false
      const isFirst = state.get().step === 'verifyAccount'
      if (!isFirst) backToCheck()
      return isFirst
    },

    async check() {
      const { checking, account: typed } = state.get()
      if (checking) return
      const account = typed.trim()
      if (!account) return showToast('请输入完整账号')
      if (!isPlainAccount(account)) return showToast('账号只能包含数字或英文字母')
      state.patch({ checking: true })
      try {
        const { passed, token, message } = readAccountCheckResult(await checkAccount(account))
        if (!page.alive) return
        if (passed) state.patch({ step: 'resetPassword', fullAccount: account, checkToken: token })
        else showToast(message || '账号核查失败')
      } catch (error) {
        if (page.alive && !isFailureTold(error)) showToast(accountCheckErrorText(error))
      } finally {
        state.patch({ checking: false })
      }
    },

    async change() {
      const { changing, newPassword, confirmation, fullAccount, checkToken } = state.get()
      if (changing) return
      const password = newPassword.trim()
      const complaint = validateNewPassword(password)
      if (complaint) return showToast(complaint)
      if (password !== confirmation.trim()) return showToast('两次输入的密码不一致')
      if (!fullAccount) {
        showToast('账号核查状态异常，请重新核查账号')
        return backToCheck()
      }
      state.patch({ changing: true })
      try {
        const { success, message } = await changePassword(fullAccount, password, checkToken)
        if (!page.alive) return
        showToast(success ? '密码修改成功' : message || '密码修改失败')
        if (success) page.close(true)
      } catch (error) {
        if (!page.alive || isFailureTold(error)) return
        showToast(isRefusal(error) ? accountCheckErrorText(error) : UNCLEAR_PASSWORD)
        // the account check has expired or was already used
        if (hasCode(error, 401)) backToCheck()
      } finally {
        state.patch({ changing: false })
      }
    },
  }
}
