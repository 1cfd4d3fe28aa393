import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { LoginOptions } from '@/core/accounts'
import { apiErrorTextUnless500, hasCode } from '@/core/api'
import type { Page } from '@/core/router'
import { isRefusal } from '@/shared/outbox'
import { isValidSmsCode, normalizePhone, sendLoginSmsCode } from '@/shared/phoneCodes'
import { showToast } from '@/ui/feedback'
import * as api from './api'
import { createBindingStage } from './bindingStage'
import { type CompletionTools, createCompletion, type Way } from './completion'
import { loginOptions } from './loginOptions'
import { registerTicketOf } from './signInAnswer'
import { createSignInDesk } from './signInDesk'
import { LOGIN_FAILED, type OAuthPlatform, WRONG_CODE, WRONG_PHONE, withConsent } from './signInState'
import type { ThirdPartyBridge } from './thirdParty'
import { createThirdPartySignIn } from './thirdPartySignIn'

export type RegistrationChoice = OAuthPlatform | 'createAccount'

/** What signing in needs from the rest of the app. */
export interface SignInTools extends CompletionTools {
  /**
   * For a phone number without an account: asks whether to use an old account in another way or to create a new one.
   */
  askRegistration(options: LoginOptions): Promise<RegistrationChoice | undefined>
  tellBanned(message: string): Promise<unknown>
  bridge: ThirdPartyBridge
}

const makeKey = (...parts: string[]) => parts.join('\0')

/** Everything between the sign-in page and a session. Lives as long as the page. */
export function createSignIn(page: Pick<Page, 'alive' | 'onClose'>, tools: SignInTools) {
  const desk = createSignInDesk(page)
  const { state, fields, isLoading, requireConsent, attempt, fail } = desk
  const completion = createCompletion(desk, tools)
  const binding = createBindingStage(desk, completion)
  const startThirdPartySignIn = createThirdPartySignIn(page, desk, completion, tools.bridge)

  let lastError: string | undefined
  state.watch(({ errorText }) => {
    if (errorText !== lastError && errorText?.includes('封禁')) void tools.tellBanned(errorText)
    lastError = errorText
  })

  async function signInWithSmsCode(phoneText = fields.get().phone, codeText = fields.get().code) {
    if (isLoading() || !requireConsent()) return
    const phone = normalizePhone(phoneText)
    if (!phone) return state.patch({ errorText: WRONG_PHONE })
    if (!isValidSmsCode(codeText)) return state.patch({ errorText: WRONG_CODE })
    const code = codeText.trim()
    const way: Way = { nextRoute: '/guide', proof: 'phone', key: makeKey('sms', phone, code) }
    if (completion.resumeChoice(way)) return
    await attempt(
      async () => completion.complete(await api.loginWithSms(phone, code), way),
      (error) => {
        const ticket = registerTicketOf(error)
        if (!ticket) return fail(apiErrorTextUnless500(error, LOGIN_FAILED))
        state.patch({ status: 'idle' })
        void offerRegistration(ticket)
      },
    )
  }

  async function offerRegistration(ticket: string) {
    const choice = await tools.askRegistration(loginOptions.get())
    if (!page.alive || !choice) return
    if (choice !== 'createAccount') return startThirdPartySignIn(choice)
    await attempt(
      async () => completion.complete(await api.registerWithSms(ticket), { nextRoute: '/guide', proof: 'phone' }),
      (error) =>
        fail(
          isRefusal(error)
            ? apiErrorTextUnless500(error, '注册失败，请重新获取验证码')
            : '没有收到结果，账号可能已经创建，请重新获取验证码登录',
        ),
    )
  }

  async function signInWithPassword() {
    if (isLoading() || !requireConsent()) return
    const { password, account: accountText } = fields.get()
    const account = accountText.trim()
    if (!account || !password) return state.patch({ errorText: '请填写账号和密码' })
    const key = makeKey('password', account, bytesToHex(sha256(utf8ToBytes(password))))
    const way: Way = { nextRoute: '/home', proof: 'password', key, again: '请重新登录' }
    if (completion.resumeChoice(way)) return
    await attempt(
      async () => completion.complete(await api.loginWithPassword(account, password), way),
      (error) => fail(hasCode(error, 500) ? '账号或密码错误，请重试' : apiErrorTextUnless500(error, LOGIN_FAILED)),
    )
  }

  /** Returns the seconds until the next code can be sent, or undefined if none was sent. */
  async function sendSignInCode(): Promise<number | undefined> {
    const isMain = state.get().stage === 'main'
    if (isMain && !requireConsent()) return undefined
    const phone = normalizePhone(isMain ? fields.get().phone : fields.get().bindPhone)
    if (!phone) {
      state.patch({ errorText: WRONG_PHONE })
      return undefined
    }
    try {
      const cooldown = await sendLoginSmsCode(phone)
      if (page.alive) state.patch({ errorText: undefined })
      showToast('验证码已发送')
      return cooldown
    } catch (error) {
      if (page.alive) state.patch({ errorText: apiErrorTextUnless500(error, '验证码发送失败，请稍后再试') })
      return undefined
    }
  }

  return {
    state,
    fields,
    setAdultConfirmed: (adultConfirmed: boolean) => state.set((known) => withConsent(known, { adultConfirmed })),
    setConsentAccepted: (consentAccepted: boolean) => state.set((known) => withConsent(known, { consentAccepted })),
    toggleSignInMode: () =>
      state.set((known) => ({
        ...known,
        status: isLoading() ? 'loading' : 'idle',
        errorText: undefined,
        passwordMode: !known.passwordMode,
      })),
    togglePasswordVisibility: () => state.patch({ showPassword: !state.get().showPassword }),
    /** Typing removes the error message. */
    edit(change: Partial<ReturnType<typeof fields.get>>) {
      fields.patch(change)
      if (state.get().errorText) state.patch({ errorText: undefined })
    },
    signInWithSmsCode: () => signInWithSmsCode(),
    signInWithPassword,
    sendSignInCode,
    startThirdPartySignIn,
    bindPhoneAndSignIn: binding.bindPhoneAndSignIn,
    /** Leaves the form for binding a number, unless a request is running. */
    leaveBinding: () => (isLoading() ? undefined : binding.leave()),

    /**
     * Signs in with the number that couldn't be bound. The refused request hasn't used up the code, so it also works
     * for the accounts of that number.
     */
    async signInWithConflictPhone() {
      if (isLoading()) return
      const { conflictPhone } = state.get()
      const { bindCode } = fields.get()
      binding.leave()
      state.patch({ passwordMode: false })
      // The code stays in the field, because it can open the list of accounts again after the user has closed it.
      fields.patch({ code: bindCode })
      if (conflictPhone && isValidSmsCode(bindCode)) await signInWithSmsCode(conflictPhone, bindCode)
    },
  }
}

export type SignIn = ReturnType<typeof createSignIn>
