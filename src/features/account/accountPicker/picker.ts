import { type AccountCandidate, isAccountChoiceExpired, type PendingAccountChoice } from '@/core/accounts'
import { ApiException, apiErrorTextUnless500 } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { isRefusal } from '@/shared/outbox'

export type AccountPickerResult<T> =
  | { readonly expired: false; readonly value: T }
  /** `isUnheard`: an earlier try has used the ticket up, and nobody knows what came of it. */
  | { readonly expired: true; readonly isUnheard: boolean }

export interface PickerNotices {
  /** Why this account can't be used; the user may take another one. */
  tellBanned(account: AccountCandidate, message: string): Promise<unknown>
  tellExpired(): Promise<unknown>
}

const FAILED = { login: '登录失败，请稍后重试', passwordReset: '重设密码失败，请稍后重试' }

/** Those for which an account was chosen without hearing what came of it; they stay so when their picker opens again. */
const unheard = new WeakSet<PendingAccountChoice>()

/** Whether the service has forgotten the ticket. */
function isExpiredTicketError(error: unknown): boolean {
  if (!(error instanceof ApiException) || error.message.includes('封禁')) return false
  const { code, message } = error
  return code === 401 || code === 410 || (code !== undefined && code !== 500 && /过期|失效|凭证/.test(message))
}

/** Lets the caller finish its work with one of several accounts, until one works or the ticket is too old. */
export function createAccountPicker<T>(
  page: Pick<Page, 'alive' | 'close'>,
  choice: PendingAccountChoice,
  onSelect: (account: AccountCandidate) => Promise<T>,
  notices: PickerNotices,
) {
  const state = stateHolder<{ selectingUserId?: string; errorText?: string }>({})
  let isFinished = false

  const finish = (result: AccountPickerResult<T>) => {
    if (page.alive) page.close(result)
  }
  async function expire() {
    isFinished = true
    // a ticket works once: it wasn't the time that ran out
    const isUnheard = unheard.has(choice) && !isAccountChoiceExpired(choice)
    if (!isUnheard) await notices.tellExpired()
    finish({ expired: true, isUnheard })
  }

  async function select(account: AccountCandidate) {
    if (state.get().selectingUserId !== undefined || isFinished) return
    if (isAccountChoiceExpired(choice)) return expire()
    state.set({ selectingUserId: account.userId })
    try {
      const value = await onSelect(account)
      isFinished = true
      finish({ expired: false, value })
    } catch (error) {
      if (!page.alive) return
      if (!isRefusal(error)) unheard.add(choice)
      const message = apiErrorTextUnless500(error, FAILED[choice.purpose])
      state.set({})
      if (message.includes('封禁')) await notices.tellBanned(account, message)
      else if (isExpiredTicketError(error)) await expire()
      else state.set({ errorText: message })
    }
  }

  return { state, select }
}
