import { pickText, pickTextOr, readUnlessNo } from './fields'
import { asJsonObject, type JsonObject, readBool, readObjectList, textOf, timeAt } from './json'

/** The ways to sign in. Each one counts as offered unless the service says no. */
export interface LoginOptions {
  readonly wechat: boolean
  readonly qq: boolean
  readonly phone: boolean
}

export function parseLoginOptions(data: unknown): LoginOptions {
  const object = asJsonObject(data)
  return {
    wechat: readUnlessNo(object?.wechat_enabled),
    qq: readUnlessNo(object?.qq_enabled),
    phone: readUnlessNo(object?.phone_enabled),
  }
}

export type AccountLoginMethod = 'password' | 'phone' | 'qq' | 'wechat'

/** One of several accounts that a phone number leads to. */
export interface AccountCandidate {
  readonly userId: string
  readonly userName: string
  readonly avatarUrl: string
  readonly displayId: string
  readonly accountMasked: string
  readonly loginMethods: readonly AccountLoginMethod[]
  /** Year-month-day. */
  readonly createDate: string
  readonly banned: boolean
}

export type AccountSelectionPurpose = 'login' | 'passwordReset'

/** The phone number is confirmed, and the service asks which of its accounts is meant. */
export interface PendingAccountChoice {
  readonly selectTicket: string
  readonly purpose: AccountSelectionPurpose
  readonly candidates: readonly AccountCandidate[]
  readonly createdAt: Date
}

const LOGIN_METHODS: Record<string, AccountLoginMethod> = {
  QQ: 'qq',
  WECHAT: 'wechat',
  WX: 'wechat',
  WEIXIN: 'wechat',
  PASSWORD: 'password',
  PHONE: 'phone',
  SMS: 'phone',
}

function readLoginMethods(value: unknown): AccountLoginMethod[] {
  if (!Array.isArray(value)) return []
  const methods = value.flatMap((item) => LOGIN_METHODS[textOf(item).trim().toUpperCase()] ?? [])
  return [...new Set(methods)]
}

/** Everything from this number on is milliseconds, below it seconds. */
const FIRST_MILLISECOND_COUNT = 100_000_000_000

function readCreateDate(value: unknown): string {
  if (typeof value === 'number' && value > 0) {
    const date = timeAt(value >= FIRST_MILLISECOND_COUNT ? value : value * 1000)
    if (!date) return ''
    const [year, month, day] = [date.getFullYear(), date.getMonth() + 1, date.getDate()]
    return [String(year).padStart(4, '0'), ...[month, day].map((part) => String(part).padStart(2, '0'))].join('-')
  }
  const text = pickTextOr({ value }, ['value'])
  return /^\d{4}-\d{2}-\d{2}/.exec(text)?.[0] ?? text
}

function parseAccountCandidate(item: JsonObject): AccountCandidate {
  return {
    userId: pickTextOr(item, ['user_id', 'userId']),
    userName: pickTextOr(item, ['user_name', 'userName']),
    avatarUrl: pickTextOr(item, ['avatar_url', 'avatarUrl']),
    displayId: pickTextOr(item, ['display_id', 'displayId']),
    accountMasked: pickTextOr(item, ['account_masked', 'accountMasked']),
    loginMethods: readLoginMethods(item.login_methods ?? item.loginMethods),
    createDate: readCreateDate(item.create_date ?? item.createDate),
    banned: readBool(item.banned, 'trimmed'),
  }
}

const PURPOSES: Record<string, AccountSelectionPurpose> = {
  LOGIN: 'login',
  PASSWORD_RESET: 'passwordReset',
  RESET_PASSWORD: 'passwordReset',
}

/** Undefined when the answer doesn't ask for a choice, or offers no account. */
export function readPendingAccountChoice(
  body: unknown,
  purpose: AccountSelectionPurpose = 'login',
): PendingAccountChoice | undefined {
  const object = asJsonObject(body)
  const selectTicket = object && pickText(object, ['select_ticket', 'selectTicket'])
  if (!selectTicket || !readBool(object.need_select_account, 'trimmed')) return undefined
  const candidates = new Map<string, AccountCandidate>()
  for (const candidate of readObjectList(object.accounts, parseAccountCandidate))
    if (candidate.userId && !candidates.has(candidate.userId)) candidates.set(candidate.userId, candidate)
  if (candidates.size === 0) return undefined
  return {
    selectTicket,
    purpose: PURPOSES[textOf(object.purpose).trim().toUpperCase()] ?? purpose,
    candidates: [...candidates.values()],
    createdAt: new Date(),
  }
}

const CHOICE_LIFE_MS = 10 * 60_000

/** The service's ticket is valid for ten minutes. */
export const isAccountChoiceExpired = ({ createdAt }: PendingAccountChoice, now = Date.now()): boolean =>
  now >= createdAt.getTime() + CHOICE_LIFE_MS
