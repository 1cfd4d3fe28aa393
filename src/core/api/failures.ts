import { WordedError } from '@/platform/wordedError'
import { RESTRICTION_CODES } from '../accountWarnings'
import { asJsonObject, type JsonObject } from '../json'
import { type ApiEnvelope, serverMessageOf } from './envelope'
import type { ApiAnswer } from './exchange'

/** A request that failed, worded for the user. */
export class ApiException extends WordedError {
  override name = 'ApiException'
  constructor(
    message: string,
    /** The envelope's code, or the HTTP status of a failed answer. */
    readonly code?: number,
    /** The envelope's data, or the body of a failed answer. */
    readonly data?: unknown,
    /** The request's own failure, for screens with words of their own. */
    override readonly cause?: unknown,
  ) {
    super(message)
  }
  override toString() {
    return `ApiException(${this.code ?? null}): ${this.message}`
  }
}

/**
 * An answer that leaves open whether the request was carried out, such as a stream that stops in the middle, or a
 * success without the data that was asked for.
 */
export class UnclearAnswerError extends ApiException {
  override name = 'UnclearAnswerError'
}

/** The service wants a phone number first; the prompt for it is already on the screen. */
export class PhoneBindRequiredError extends Error {
  override name = 'PhoneBindRequiredError'
}

export type FailureKind = 'timeout' | 'badAnswer' | 'connection' | 'cancelled' | 'unknown'

/** The technical failure of one request, not yet put into words for the user. */
export class RequestFailure extends Error {
  override name = 'RequestFailure'
  constructor(
    readonly kind: FailureKind,
    /** Only for "badAnswer". */
    readonly answer?: ApiAnswer,
    /** Set when an interceptor has refused the answer and already told the user why. */
    override readonly cause?: unknown,
    message = '',
  ) {
    super(message)
  }
}

const KIND_TEXTS: Partial<Record<FailureKind, string>> = {
  timeout: '请求超时，请检查网络',
  connection: '网络连接失败',
}

const STATUS_TEXTS: Record<number, string> = {
  400: '请求参数错误',
  401: '登录状态已失效',
  403: '无权限访问',
  404: '资源不存在',
  500: '服务器内部错误',
}

const statusErrorText = (status: number): string => STATUS_TEXTS[status] ?? `请求失败 (${status})`

export function mapRequestFailure(failure: RequestFailure): ApiException {
  const { kind, answer, message } = failure
  const text = answer
    ? (serverMessageOf(answer.body) ?? (message || statusErrorText(answer.status)))
    : (KIND_TEXTS[kind] ?? (message || '未知错误'))
  return new ApiException(text, answer?.status, answer?.body, failure)
}

export function raiseApiError(envelope: ApiEnvelope, fallback: string): never {
  throw new ApiException(envelope.message.trim() || fallback, envelope.code, envelope.data)
}

/** Waits for the answer and turns a `RequestFailure` into an `ApiException`. */
export async function envelopeCall<T>(call: Promise<ApiEnvelope<T>>): Promise<ApiEnvelope<T>> {
  try {
    return await call
  } catch (error) {
    throw error instanceof RequestFailure ? mapRequestFailure(error) : error
  }
}

/** The data of a successful answer. A refusal is thrown with the service's message, or else with the fallback. */
export async function raisingCall<T>(fallback: string, call: Promise<ApiEnvelope<T>>): Promise<T | undefined> {
  const envelope = await envelopeCall(call)
  return envelope.success ? envelope.data : raiseApiError(envelope, fallback)
}

/**
 * For callers that need an object. An answer without one doesn't tell whether the request was carried out. `unreadable`
 * is for screens that use different words for this case.
 */
export async function askObject(
  fallback: string,
  call: Promise<ApiEnvelope>,
  unreadable = fallback,
): Promise<JsonObject> {
  const object = asJsonObject(await raisingCall(fallback, call))
  if (!object) throw new UnclearAnswerError(unreadable)
  return object
}

/** The same for lists. An empty list is fine, a missing one is an `UnclearAnswerError`. */
export async function askList(
  fallback: string,
  call: Promise<ApiEnvelope>,
  unreadable = fallback,
): Promise<readonly unknown[]> {
  const list = await raisingCall(fallback, call)
  if (!Array.isArray(list)) throw new UnclearAnswerError(unreadable)
  return list
}

/** For requests whose refusal the user needn't know about: it is logged, and the result is undefined. */
export async function loggingCall<T>(call: Promise<ApiEnvelope<T>>): Promise<T | undefined> {
  const envelope = await envelopeCall(call)
  if (envelope.success) return envelope.data
  console.debug(`业务错误: ${envelope.message}`)
  return undefined
}

const requestFailureOf = (error: unknown): RequestFailure | undefined => {
  const failure = error instanceof ApiException ? error.cause : error
  return failure instanceof RequestFailure ? failure : undefined
}

/** Whether the service refused with one of these codes, be it in the body or as the HTTP status. */
export function hasCode(error: unknown, ...codes: number[]): boolean {
  const answer = requestFailureOf(error)?.answer
  const found = [error instanceof ApiException && error.code, answer?.status, asJsonObject(answer?.body)?.code]
  return codes.some((code) => found.some((one) => one === code || one === String(code)))
}

const toldAnswers = new WeakSet<ApiAnswer>()

/** A dialog or sheet is telling the user of this answer. */
export const markTold = (answer: ApiAnswer) => void toldAnswers.add(answer)

/**
 * True when the user needs no further message: a dialog has already told them, or the app itself has cancelled the
 * request.
 */
export function isFailureTold(error: unknown): boolean {
  const failure = requestFailureOf(error)
  if (!failure) return error instanceof PhoneBindRequiredError || hasCode(error, ...Object.values(RESTRICTION_CODES))
  return failure.kind === 'cancelled' || (failure.answer !== undefined && toldAnswers.has(failure.answer))
}

const PHONE_BIND_CODE = '42830'

/** The code that refuses an action until a phone number is bound. */
export const hasPhoneBindCode = (body: unknown): boolean => String(asJsonObject(body)?.code) === PHONE_BIND_CODE

export const phoneBindMessage = (body: unknown): string =>
  serverMessageOf(body) ?? '绑定手机号后才能使用这个功能，可以在「我的-设置-账号与安全」里绑定'

/**
 * The service refused because no phone number is bound. `tellFailure` checks by itself whether the prompt has already
 * said so.
 */
export function isPhoneBindRequired(error: unknown): boolean {
  if (error instanceof RequestFailure)
    return error.cause instanceof PhoneBindRequiredError || hasPhoneBindCode(error.answer?.body)
  return error instanceof PhoneBindRequiredError || (error instanceof ApiException && hasPhoneBindCode(error.data))
}

/** The kind of a failure, for screens with their own messages. */
export const failureKindOf = (error: unknown): FailureKind | undefined => requestFailureOf(error)?.kind

/** The failure's message when it is meant for users, else the fallback. */
export function apiErrorTextOr(error: unknown, fallback: string): string {
  const worded = error instanceof RequestFailure ? mapRequestFailure(error) : error
  return (worded instanceof WordedError && worded.message.trim()) || fallback
}

/** The same, except that the message of a 500 isn't shown: it is meant for developers. */
export function apiErrorTextUnless500(error: unknown, fallback: string): string {
  const worded = error instanceof RequestFailure ? mapRequestFailure(error) : error
  return worded instanceof ApiException && worded.code === 500 ? fallback : apiErrorTextOr(worded, fallback)
}
