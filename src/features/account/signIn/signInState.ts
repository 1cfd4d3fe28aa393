/** Companies whose accounts can be used to sign in. */
export type OAuthPlatform = 'wechat' | 'qq'

/** How the user has proved their identity. */
export type SignInProof = OAuthPlatform | 'password' | 'phone'

export interface SignInState {
  /** Which form the page shows. */
  readonly stage: 'main' | 'bindPhone'
  readonly status: 'idle' | 'loading' | 'success' | 'failure'
  /** The error message below the fields. */
  readonly errorText: string | undefined
  readonly showPassword: boolean
  /** Signing in with account and password instead of phone number and code. */
  readonly passwordMode: boolean
  readonly consentAccepted: boolean
  readonly adultConfirmed: boolean
  /** The proof of identity from before the form for binding a number. */
  readonly bindProof: SignInProof | undefined
  readonly bindTicket: string | undefined
  /** A number that couldn't be bound because other accounts have it. */
  readonly conflictPhone: string | undefined
}

export const firstSignInState: SignInState = {
  stage: 'main',
  status: 'idle',
  errorText: undefined,
  showPassword: false,
  passwordMode: false,
  consentAccepted: false,
  adultConfirmed: false,
  bindProof: undefined,
  bindTicket: undefined,
  conflictPhone: undefined,
}

export const LOGIN_FAILED = '登录失败，请稍后重试'
export const WRONG_PHONE = '请输入正确的手机号'
export const WRONG_CODE = '请输入短信验证码'

export const noBinding = { bindProof: undefined, bindTicket: undefined, conflictPhone: undefined } as const

const REFUSALS = {
  both: '请确认已满18周岁，并阅读同意《用户协议》和《隐私政策》',
  consent: '请先阅读并同意《用户协议》和《隐私政策》',
  age: '请确认你已满18周岁后再登录',
}

type Consents = Pick<SignInState, 'consentAccepted' | 'adultConfirmed'>

/** Returns the error for boxes that aren't ticked, or undefined if both are. */
export function refuseForConsent({ consentAccepted, adultConfirmed }: Consents): string | undefined {
  if (!consentAccepted) return adultConfirmed ? REFUSALS.consent : REFUSALS.both
  return adultConfirmed ? undefined : REFUSALS.age
}

export const isConsentErrorText = (text: string | undefined): boolean =>
  Object.values<string | undefined>(REFUSALS).includes(text)

/** Changes a box. An error message about the boxes changes with it, others stay. */
export function withConsent(state: SignInState, change: Partial<Consents>): SignInState {
  const next = { ...state, ...change }
  return isConsentErrorText(state.errorText) ? { ...next, errorText: refuseForConsent(next) } : next
}
