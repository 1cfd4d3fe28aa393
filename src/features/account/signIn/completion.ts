import { isAccountChoiceExpired, type PendingAccountChoice } from '@/core/accounts'
import { apiErrorTextUnless500 } from '@/core/api'
import { phoneBindingStatus } from '@/core/phoneBinding'
import type { AppLocation } from '@/core/router'
import { session } from '@/core/session'
import type { openAccountPicker } from '@/features/account/accountPicker'
import { showToast } from '@/ui/feedback'
import { selectAccount } from './api'
import { isFirstVisit } from './loginOptions'
import { readSignInAnswer } from './signInAnswer'
import type { SignInDesk } from './signInDesk'
import { LOGIN_FAILED, noBinding, type SignInProof } from './signInState'

export interface CompletionTools {
  pickAccount: typeof openAccountPicker
  open(location: AppLocation): void
  /** Called when the user has signed in. */
  welcome(): void
}

/** Where the user gets after signing in, and what is needed if there are further steps. */
export interface Way {
  readonly nextRoute: '/guide' | '/home'
  readonly proof: SignInProof
  /** The advice after a choice of accounts that has expired. */
  readonly again?: string
  /** Recognizes the same proof when the user enters it again. Doesn't contain the password itself. */
  readonly key?: string
}

/** What follows when users have proved their identity: they choose an account, bind a phone number or enter the app. */
export function createCompletion(desk: SignInDesk, tools: CompletionTools) {
  const { page, state, fields, fail } = desk
  /**
   * The service accepts a code only once. If the user closes the account picker without a choice, the same code opens
   * it again with this.
   */
  let remembered: { choice: PendingAccountChoice; key: string } | undefined

  async function chooseAccount(choice: PendingAccountChoice, way: Way): Promise<boolean> {
    state.patch({ status: 'idle', errorText: undefined })
    const result = await tools.pickAccount(choice, ({ userId }) => selectAccount(choice.selectTicket, userId))
    if (!page.alive || !result) return false
    remembered = undefined
    if (result.expired) {
      const reason = result.isUnheard ? '没有收到登录结果' : '选择账号超时了'
      fail(`${reason}，${way.again ?? '请重新获取验证码登录'}`)
      return false
    }
    state.patch({ status: 'loading', errorText: undefined })
    try {
      return await complete(result.value, way, true)
    } catch (error) {
      fail(apiErrorTextUnless500(error, LOGIN_FAILED))
      return false
    }
  }

  /** Reads the service's answer to any proof of identity. Returns true if the user is signed in. */
  async function complete(given: unknown, way: Way, isChosen = false): Promise<boolean> {
    if (!page.alive) return false
    const answer = readSignInAnswer(given, isChosen)
    if (answer.next === 'bindPhone') {
      fields.patch({ bindCode: '' })
      const binding = { ...noBinding, bindTicket: answer.ticket, bindProof: way.proof }
      state.patch({ ...binding, stage: 'bindPhone', status: 'idle', errorText: undefined })
      return false
    }
    if (answer.next === 'chooseAccount') {
      if (way.key) remembered = { choice: answer.choice, key: way.key }
      return chooseAccount(answer.choice, way)
    }
    await session.saveTokens(answer.accessToken, answer.refreshToken)
    if (answer.userId) await session.saveUserId(answer.userId)
    isFirstVisit.set(false)
    phoneBindingStatus.reset()
    remembered = undefined
    if (answer.isRestored) showToast('已为你取消注销，账号已恢复', { long: true })
    state.patch({ ...noBinding, status: 'success' })
    tools.open(way.nextRoute)
    tools.welcome()
    return true
  }

  return {
    complete: (answer: unknown, way: Way) => complete(answer, way),

    /** Opens the account picker again for a proof that was already accepted. Returns whether it did. */
    resumeChoice(way: Way): boolean {
      if (!remembered || remembered.key !== way.key) return false
      if (isAccountChoiceExpired(remembered.choice)) {
        remembered = undefined
        return false
      }
      void chooseAccount(remembered.choice, way)
      return true
    },
  }
}

export type Completion = ReturnType<typeof createCompletion>
