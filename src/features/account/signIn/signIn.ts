import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import {
  isAccountChoiceExpired,
  type LoginOptions,
  type PendingAccountChoice,
  readPendingAccountChoice,
} from '@/core/accounts'
import { ApiException, apiErrorTextUnless500, hasCode, isFailureTold, newRequestId } from '@/core/api'
import { pickMessageText } from '@/core/fields'
import { stateHolder } from '@/core/holders'
import { asJsonObject, readBool, textOf } from '@/core/json'
import { phoneBindingStatus } from '@/core/phoneBinding'
import type { AppLocation, Page } from '@/core/router'
import { session } from '@/core/session'
import type { openAccountPicker } from '@/features/account/accountPicker'
import { isRefusal } from '@/shared/outbox'
import { isBindLimitError } from '@/shared/phoneBinding'
import { isValidSmsCode, normalizePhone, sendLoginSmsCode } from '@/shared/phoneCodes'
import { showToast } from '@/ui/feedback'
import * as api from './api'
import { loginOptions } from './loginOptions'
import {
  firstSignInState,
  noBinding,
  type OAuthPlatform,
  refuseForConsent,
  type SignInProof,
  withConsent,
} from './signInState'
import type { ThirdPartyAnswer, ThirdPartyBridge } from './thirdParty'

export type RegistrationChoice = OAuthPlatform | 'createAccount'

/** What a sign-in needs of the rest of the app. */
export interface SignInTools {
  pickAccount: typeof openAccountPicker
  /** The phone number has no account yet: take an old one in another way, or make a new one? */
  askRegistration(options: LoginOptions): Promise<RegistrationChoice | undefined>
  tellBanned(message: string): Promise<unknown>
  bridge: ThirdPartyBridge
  open(location: AppLocation): void
  /** Runs when somebody has signed in. */
  welcome(): void
}

/** Where a finished sign-in leads, and how to go on when it isn't finished. */
interface Way {
  readonly nextRoute: '/guide' | '/home'
  readonly proof: SignInProof
  readonly timeoutText?: string
  /** Recognises the same proof when it is given again; never holds a password. */
  readonly key?: string
  readonly allowsChoice?: boolean
}

const LOGIN_FAILED = '登录失败，请稍后重试'
const QQ_FAILED = 'QQ 登录失败，请稍后重试'
const wrongPhone = '请输入正确的手机号'
const wrongCode = '请输入短信验证码'

const weChatUnavailableText = () =>
  `微信登录暂不可用或已达到官方登录限制，请使用手机号${loginOptions.get().qq ? '或 QQ ' : ''}登录`

const makeKey = (...parts: string[]) => parts.join('\0')

/** Only the boolean counts: an older service writes the text "true" for people who may bind later. */
function bindTicketOf(answer: unknown): string | undefined {
  const fields = asJsonObject(answer)
  return fields?.need_bind_phone === true ? textOf(fields.bind_ticket).trim() || undefined : undefined
}

/** The number is proved, but belongs to nobody yet. */
function registerTicketOf(error: unknown): string | undefined {
  if (!(error instanceof ApiException) || error.code !== 428) return undefined
  const ticket = asJsonObject(error.data)?.register_ticket
  return typeof ticket === 'string' ? ticket.trim() || undefined : undefined
}

const passwordSignInErrorText = (error: unknown): string =>
  hasCode(error, 500) ? '账号或密码错误，请重试' : apiErrorTextUnless500(error, LOGIN_FAILED)

const isBindConflictError = (error: unknown, text: string): boolean =>
  text === '该手机号已绑定其他账号，请直接用手机号登录' ||
  isBindLimitError(error) ||
  (hasCode(error, 409) && text.includes('已绑定其他账号'))

async function saveSignInTokens(answer: unknown) {
  const fields = asJsonObject(answer)
  if (!fields) throw new Error('响应数据格式错误')
  const access = pickMessageText(fields, ['token', 'access_token'])
  if (!access) throw new Error('登录响应缺少访问令牌')
  await session.saveTokens(access, pickMessageText(fields, ['refresh_token', 'refreshToken']))
  const userId = pickMessageText(fields, ['user_id', 'userId'])
  if (userId) await session.saveUserId(userId)
}

/** Everything that happens between the sign-in page and a session. Lives as long as the page. */
export function createSignIn(page: Pick<Page, 'alive' | 'onClose'>, tools: SignInTools) {
  const state = stateHolder(firstSignInState)
  const fields = stateHolder({ account: '', password: '', phone: '', code: '', bindPhone: '', bindCode: '' })
  /** Closed without a choice, the picker opens again for the same proof: the service takes a code only once. */
  let remembered: { choice: PendingAccountChoice; key: string } | undefined
  /** Sent to WeChat and expected back, so that nobody can slip in an answer of his own. */
  let weChatState: string | undefined

  const isLoading = () => state.get().status === 'loading'
  /** Only the end of a request leaves "loading": otherwise a second sign-in could start beside it. */
  const complain = (errorText: string) => state.patch({ errorText, status: isLoading() ? 'loading' : 'idle' })
  const fail = (errorText: string) => state.patch({ status: 'failure', errorText })

  let lastError: string | undefined
  state.watch(({ errorText }) => {
    if (errorText !== lastError && errorText?.includes('封禁')) void tools.tellBanned(errorText)
    lastError = errorText
  })

  function requireSignInConsent(): boolean {
    const refusal = refuseForConsent(state.get())
    if (refusal) complain(refusal)
    return refusal === undefined
  }

  /** One at a time. */
  async function attempt(run: () => Promise<unknown>, onError: (error: unknown) => void) {
    if (isLoading()) return
    state.patch({ status: 'loading', errorText: undefined, conflictPhone: undefined })
    try {
      await run()
    } catch (error) {
      if (page.alive) onError(error)
    }
  }

  async function chooseAccount(choice: PendingAccountChoice, way: Way): Promise<boolean> {
    state.patch({ status: 'idle', errorText: undefined })
    const result = await tools.pickAccount(choice, ({ userId }) => api.selectAccount(choice.selectTicket, userId))
    if (!page.alive || !result) return false
    remembered = undefined
    if (result.expired) {
      fail(way.timeoutText ?? '选择账号超时了，请重新获取验证码登录')
      return false
    }
    state.patch({ status: 'loading', errorText: undefined })
    try {
      return await handleSignInResponse(result.value, { ...way, allowsChoice: false })
    } catch (error) {
      fail(apiErrorTextUnless500(error, LOGIN_FAILED))
      return false
    }
  }

  /** Reads what the service answered to any proof of who somebody is; true when that ends in a session. */
  async function handleSignInResponse(answer: unknown, way: Way): Promise<boolean> {
    if (!page.alive) return false
    const bindTicket = bindTicketOf(answer)
    if (bindTicket) {
      fields.patch({ bindCode: '' })
      state.patch({
        stage: 'bindPhone',
        status: 'idle',
        errorText: undefined,
        bindTicket,
        bindProof: way.proof,
        conflictPhone: undefined,
      })
      return false
    }
    if (way.allowsChoice !== false && readBool(asJsonObject(answer)?.need_select_account, 'trimmed')) {
      const choice = readPendingAccountChoice(answer)
      if (!choice) {
        fail('账号列表读取失败，请稍后重试')
        return false
      }
      if (way.key) remembered = { choice, key: way.key }
      return chooseAccount(choice, way)
    }
    await saveSignInTokens(answer)
    phoneBindingStatus.reset()
    remembered = undefined
    const { logout_cancelled, logoutCancelled } = asJsonObject(answer) ?? {}
    if ((logout_cancelled ?? logoutCancelled) === true) showToast('已为你取消注销，账号已恢复', { long: true })
    state.patch({ ...noBinding, status: 'success' })
    tools.open(way.nextRoute)
    tools.welcome()
    return true
  }

  /** Opens the picker again for a proof that was given before; true when it did. */
  function resumeChoice(key: string, way: Way): boolean {
    if (remembered?.key !== key) return false
    if (isAccountChoiceExpired(remembered.choice)) {
      remembered = undefined
      return false
    }
    void chooseAccount(remembered.choice, way)
    return true
  }

  async function signInWithSmsCode(phoneText = fields.get().phone, codeText = fields.get().code) {
    if (isLoading() || !requireSignInConsent()) return
    const phone = normalizePhone(phoneText)
    if (!phone) return state.patch({ errorText: wrongPhone })
    if (!isValidSmsCode(codeText)) return state.patch({ errorText: wrongCode })
    const code = codeText.trim()
    const way: Way = { nextRoute: '/guide', proof: 'phone', key: makeKey('sms', phone, code) }
    if (resumeChoice(makeKey('sms', phone, code), way)) return
    await attempt(
      async () => handleSignInResponse(await api.loginWithSms(phone, code), way),
      (error) => {
        const ticket = registerTicketOf(error)
        if (!ticket) return fail(apiErrorTextUnless500(error, LOGIN_FAILED))
        state.patch({ status: 'idle' })
        void offerNewNumberChoice(ticket)
      },
    )
  }

  async function signInWithPassword() {
    if (isLoading() || !requireSignInConsent()) return
    const { password, account: accountText } = fields.get()
    const account = accountText.trim()
    if (!account || !password) return state.patch({ errorText: '请填写账号和密码' })
    const key = makeKey('password', account, bytesToHex(sha256(utf8ToBytes(password))))
    const way: Way = { nextRoute: '/home', proof: 'password', key, timeoutText: '选择账号超时了，请重新登录' }
    if (resumeChoice(key, way)) return
    await attempt(
      async () => handleSignInResponse(await api.loginWithPassword(account, password), way),
      (error) => fail(passwordSignInErrorText(error)),
    )
  }

  async function offerNewNumberChoice(ticket: string) {
    const choice = await tools.askRegistration(loginOptions.get())
    if (!page.alive || !choice) return
    if (choice !== 'createAccount') return startThirdPartySignIn(choice)
    await attempt(
      async () => handleSignInResponse(await api.registerWithSms(ticket), { nextRoute: '/guide', proof: 'phone' }),
      (error) =>
        fail(
          isRefusal(error)
            ? apiErrorTextUnless500(error, '注册失败，请重新获取验证码')
            : '没有收到结果，账号可能已经创建，请重新获取验证码登录',
        ),
    )
  }

  /** Answers the seconds until the next code, or nothing when none was sent. */
  async function sendSignInCode(): Promise<number | undefined> {
    const isMain = state.get().stage === 'main'
    if (isMain && !requireSignInConsent()) return undefined
    const phone = normalizePhone(isMain ? fields.get().phone : fields.get().bindPhone)
    if (!phone) {
      state.patch({ errorText: wrongPhone })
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

  /** Back to the first form; the number that was typed goes along. */
  function returnToMainStage(errorText?: string) {
    const { bindPhone } = fields.get()
    if (bindPhone) fields.patch({ phone: bindPhone, code: '' })
    state.patch({ ...noBinding, stage: 'main', status: errorText ? 'failure' : 'idle', errorText })
  }

  async function bindPhoneAndSignIn() {
    if (isLoading()) return
    const { bindTicket, bindProof: proof = 'phone' } = state.get()
    if (!bindTicket) return returnToMainStage('绑定已超时，请重新登录')
    const phone = normalizePhone(fields.get().bindPhone)
    if (!phone) return state.patch({ errorText: wrongPhone })
    const code = fields.get().bindCode.trim()
    if (!isValidSmsCode(code)) return state.patch({ errorText: wrongCode })
    await attempt(
      async () => {
        const answer = await api.bindPhone(bindTicket, phone, code)
        if (await handleSignInResponse(answer, { nextRoute: '/guide', proof })) showToast('绑定成功！')
      },
      (error) => {
        const text = apiErrorTextUnless500(error, '绑定失败，请稍后重试')
        if (hasCode(error, 401)) return returnToMainStage(text)
        fail(text)
        if (isBindConflictError(error, text)) state.patch({ conflictPhone: phone })
      },
    )
  }

  /** The code was not used up by the refused binding, so it opens the accounts that the number has. */
  async function signInWithConflictPhone() {
    if (isLoading()) return
    const { conflictPhone } = state.get()
    const { bindCode } = fields.get()
    returnToMainStage()
    state.patch({ passwordMode: false })
    // The code stays in sight: after the list of accounts was closed, it opens that again.
    fields.patch({ code: bindCode })
    if (conflictPhone && isValidSmsCode(bindCode)) await signInWithSmsCode(conflictPhone, bindCode)
  }

  function failWeChat(text: string) {
    fail(text)
    showToast(text, { long: true })
  }

  async function startThirdPartySignIn(provider: OAuthPlatform) {
    if (isLoading() || !requireSignInConsent()) return
    await attempt(
      async () => {
        const mark = newRequestId()
        if (provider === 'wechat') weChatState = mark
        await tools.bridge.start(provider, mark)
        state.patch({ status: 'idle' })
      },
      () => (provider === 'wechat' ? failWeChat(weChatUnavailableText()) : fail('QQ 登录暂不可用，请稍后重试')),
    )
  }

  async function receiveWeChat({ errorCode, code, state: mark }: Extract<ThirdPartyAnswer, { provider: 'wechat' }>) {
    // Some failures come back without the mark; whoever brings a code must have it.
    if (!weChatState || (mark !== weChatState && (mark || errorCode === 0))) return
    weChatState = undefined
    if (errorCode !== 0 || !code) return failWeChat(errorCode === -2 ? '已取消微信登录' : weChatUnavailableText())
    await exchange(
      'wechat',
      () => api.loginWithWeChat(code),
      (error) => (isFailureTold(error) ? fail : failWeChat)(apiErrorTextUnless500(error, weChatUnavailableText())),
    )
  }

  async function exchange(provider: OAuthPlatform, request: () => Promise<unknown>, onError: (error: unknown) => void) {
    if (isLoading() || !requireSignInConsent()) return
    await attempt(async () => {
      if (await handleSignInResponse(await request(), { nextRoute: '/guide', proof: provider })) showToast('登录成功！')
    }, onError)
  }

  page.onClose(
    tools.bridge.onAnswer((answer) => {
      if (answer.provider === 'wechat') return void receiveWeChat(answer)
      const { accessToken, openId } = answer
      void exchange(
        'qq',
        () => api.loginWithQq(accessToken, openId),
        (error) => fail(apiErrorTextUnless500(error, QQ_FAILED)),
      )
    }),
  )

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
    /** Typing takes away the error that it answers. */
    edit(change: Partial<ReturnType<typeof fields.get>>) {
      fields.patch(change)
      if (state.get().errorText) state.patch({ errorText: undefined })
    },
    /** The user's way out of the binding; a binding that is on its way is waited for. */
    leaveBinding: () => (isLoading() ? undefined : returnToMainStage()),
    signInWithSmsCode: () => signInWithSmsCode(),
    signInWithPassword,
    sendSignInCode,
    bindPhoneAndSignIn,
    signInWithConflictPhone,
    startThirdPartySignIn,
  }
}

export type SignIn = ReturnType<typeof createSignIn>
