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
  /** Runs when somebody has signed in. */
  welcome(): void
}

/** Where a finished sign-in leads, and how to go on when it isn't finished. */
export interface Way {
  readonly nextRoute: '/guide' | '/home'
  readonly proof: SignInProof
  /** What to do after a choice that came to nothing. */
  readonly again?: string
  /** Recognises the same proof when it is given again; never holds a password. */
  readonly key?: string
}

/** What follows when somebody has proved who they are: a choice of accounts, a phone number to bind, or the app. */
export function createCompletion(desk: SignInDesk, tools: CompletionTools) {
  const { page, state, fields, fail } = desk
  /** Closed without a choice, the picker opens again for the same proof: the service takes a code only once. */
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

  /** Reads what the service answered to any proof of who somebody is; true when that ends in a session. */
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

    /** Opens the picker again for a proof that was given before; true when it did. */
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
