/** Companies whose accounts open this app too. */
export type OAuthPlatform = 'wechat' | 'qq'

/** How somebody has shown who he is. */
export type SignInProof = OAuthPlatform | 'password' | 'phone'

export interface SignInState {
  /** Which form the page shows. */
  readonly stage: 'main' | 'bindPhone'
  readonly status: 'idle' | 'loading' | 'success' | 'failure'
  /** The one line of trouble under the fields. */
  readonly errorText: string | undefined
  readonly showPassword: boolean
  /** By account and password; otherwise by phone and code. */
  readonly passwordMode: boolean
  readonly consentAccepted: boolean
  readonly adultConfirmed: boolean
  /** What was shown before the sign-in began to wait for a phone number. */
  readonly bindProof: SignInProof | undefined
  readonly bindTicket: string | undefined
  /** A number that could not be bound because other accounts have it. */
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

/** What is still missing before anybody may sign in; nothing when both boxes are ticked. */
export function refuseForConsent({ consentAccepted, adultConfirmed }: Consents): string | undefined {
  if (!consentAccepted) return adultConfirmed ? REFUSALS.consent : REFUSALS.both
  return adultConfirmed ? undefined : REFUSALS.age
}

export const isConsentErrorText = (text: string | undefined): boolean =>
  Object.values<string | undefined>(REFUSALS).includes(text)

/** Ticks a box. A refusal that is shown follows; other errors stay. */
export function withConsent(state: SignInState, change: Partial<Consents>): SignInState {
  const next = { ...state, ...change }
  return isConsentErrorText(state.errorText) ? { ...next, errorText: refuseForConsent(next) } : next
}
