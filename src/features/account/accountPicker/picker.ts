import { type AccountCandidate, isAccountChoiceExpired, type PendingAccountChoice } from '@/core/accounts'
import { ApiException, apiErrorTextUnless500 } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { isRefusal } from '@/shared/outbox'

export type AccountPickerResult<T> =
  | { readonly expired: false; readonly value: T }
  /** `isUnheard`: an earlier try has used up the ticket, but its answer got lost. */
  | { readonly expired: true; readonly isUnheard: boolean }

export interface PickerNotices {
  /** Says why this account can't be used. The user can then choose another one. */
  tellBanned(account: AccountCandidate, message: string): Promise<unknown>
  tellExpired(): Promise<unknown>
}

const FAILED = { login: '登录失败，请稍后重试', passwordReset: '重设密码失败，请稍后重试' }

/** Choices for which an answer got lost. They stay here when the page is opened again. */
const unheard = new WeakSet<PendingAccountChoice>()

/** Whether the service no longer accepts the ticket. */
function isExpiredTicketError(error: unknown): boolean {
  if (!(error instanceof ApiException) || error.message.includes('封禁')) return false
  const { code, message } = error
  return code === 401 || code === 410 || (code !== undefined && code !== 500 && /过期|失效|凭证/.test(message))
}

/** Calls `onSelect` for the chosen account, until it works for one or the ticket has expired. */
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
    // a ticket can only be used once, so it may be refused before its time is over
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
