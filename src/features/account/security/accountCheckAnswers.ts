import { ApiException, type FailureKind, RequestFailure } from '@/core/api'
import { pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, parseJson, parseWhole } from '@/core/json'

/**
 * The answers to the account check and the password change have many shapes: a single word, JSON in a text, a "result"
 * inside a "data", or a flag with one of several names. None of these readers throws.
 */
export interface AccountCheckResult {
  readonly passed: boolean
  /** Proves the check when the password is changed. Empty if the service sends none. */
  readonly token: string
  readonly message: string
}

export interface PasswordChangeResult {
  readonly success: boolean
  readonly message: string
}

function decode(text: string): { value: unknown } | undefined {
  try {
    return { value: parseJson(text) }
  } catch {
    return undefined
  }
}

/** Returns the innermost object that isn't empty, or else an empty one. */
function unwrapResponseMap(answer: unknown): JsonObject {
  if (typeof answer === 'boolean') return { success: answer }
  if (typeof answer === 'string') return unwrapResponseMap(decode(answer)?.value)
  const map = asJsonObject(answer)
  if (!map) return {}
  for (const inner of [map.result, map.data]) {
    if (typeof inner !== 'string' && !asJsonObject(inner)) continue
    const found = unwrapResponseMap(inner)
    if (!isEmpty(found)) return found
  }
  return map
}

const isEmpty = (map: JsonObject) => Object.keys(map).length === 0

/** Returns true for the single word "success" and false for "error", also if it is wrapped in objects. */
function readBareWord(answer: unknown): boolean | undefined {
  if (typeof answer === 'string') {
    const word = answer.trim().toLowerCase()
    return word === 'success' || word === 'error' ? word === 'success' : readBareWord(decode(answer)?.value)
  }
  const map = asJsonObject(answer)
  return map && (readBareWord(map.result) ?? readBareWord(map.data))
}

const WORDS: Record<string, boolean> = { true: true, 1: true, yes: true, false: false, 0: false, no: false }

/** The first field with a clear yes or no decides. */
function pickYesOrNo(map: JsonObject, keys: readonly string[]): boolean | undefined {
  for (const key of keys) {
    const value = map[key]
    if (typeof value === 'boolean') return value
    if (typeof value === 'number') return Math.trunc(value) === 1
    const word = typeof value === 'string' ? WORDS[value.trim().toLowerCase()] : undefined
    if (word !== undefined) return word
  }
  return undefined
}

function isSuccessCode(value: unknown): boolean {
  const code = typeof value === 'string' ? parseWhole(value) : value
  return typeof code === 'number' && [0, 200].includes(Math.trunc(code))
}

const PASSED = '账号核查通过'
const REFUSED = '账号核查失败'

export function readAccountCheckResult(answer: unknown): AccountCheckResult {
  const word = readBareWord(answer)
  if (word !== undefined) return { passed: word, token: '', message: word ? PASSED : REFUSED }

  const map = unwrapResponseMap(answer)
  if (isEmpty(map)) return { passed: false, token: '', message: '接口返回为空' }
  const status = pickTextOr(map, ['result', 'data', 'status', 'state']).toLowerCase()
  const failure = pickTextOr(map, ['message', 'msg', 'error'], status === 'error' ? REFUSED : '')
  if (status === 'error') return { passed: false, token: '', message: failure }
  const token = pickTextOr(map, ['verify_token', 'verifyToken', 'token', 'change_token', 'changeToken'])
  if (status === 'success') return { passed: true, token, message: pickTextOr(map, ['message', 'msg'], PASSED) }
  const flag = pickYesOrNo(map, ['success', 'ok', 'passed', 'pass', 'verified', 'is_pass', 'isPass'])
  return { passed: flag ?? isSuccessCode(map.code), token, message: failure }
}

/** An empty answer means success, but the single word "error" doesn't. */
export function readPasswordChangeResult(answer: unknown): PasswordChangeResult {
  const map = unwrapResponseMap(answer)
  const message = pickTextOr(map, ['message', 'msg', 'error'])
  const word = readBareWord(answer)
  if (word !== undefined) return { success: word, message }
  const flag = isEmpty(map) || pickYesOrNo(map, ['success', 'ok', 'updated', 'changed'])
  return { success: flag ?? isSuccessCode(map.code), message }
}

const MASKED_KEYS = [
  'masked_account',
  'maskedAccount',
  'account_mask',
  'accountMask',
  'encrypt_account',
  'encryptAccount',
  'encrypted_account',
  'encryptedAccount',
  'account',
]

/** Returns the account name with a hidden middle, or an empty text if the user has none. */
export function readMaskedAccount(answer: unknown): string {
  if (typeof answer === 'string') {
    const text = answer.trim()
    const decoded = decode(text)
    return decoded ? readMaskedAccount(decoded.value) : text
  }
  const map = asJsonObject(answer)
  if (!map) return ''
  return pickText(map, MASKED_KEYS) ?? (readMaskedAccount(map.result) || readMaskedAccount(map.data))
}

export function validateNewPassword(password: string): string | undefined {
  if (password === '') return '请输入新密码'
  if (password.length < 6) return '密码至少 6 位'
  if (password.length > 32) return '密码不能超过 32 位'
  return /\s/.test(password) ? '密码不能包含空格' : undefined
}

export const isPlainAccount = (text: string): boolean => /^[a-zA-Z0-9]+$/.test(text)

const FAILURES: Partial<Record<FailureKind, string>> = {
  timeout: '请求超时，请稍后重试',
  connection: '网络连接失败，请检查网络',
}

/** Returns the message for a failed request, in the service's words if it has sent any. */
export function accountCheckErrorText(error: unknown): string {
  const failure = error instanceof ApiException ? error.cause : error
  if (!(failure instanceof RequestFailure)) return '请求失败，请稍后重试'
  const told = pickText(asJsonObject(failure.answer?.body) ?? {}, ['message', 'msg', 'error'])
  return told ?? FAILURES[failure.kind] ?? '请求失败，请稍后重试'
}
