import { findSafetyNotice, restrictionFromEnvelope } from '../accountWarnings'
import { asJsonObject } from '../json'
import { markPhoneBindingRequired } from '../phoneBinding'
import { prompts } from '../prompts'
import type { Session } from '../session'
import { settings } from '../settings'
import { digestBody, loadSigningKey, signRequest, updateServerClock } from '../signing'
import type { ApiAnswer, ApiRequest, Interceptor } from './exchange'
import { hasPhoneBindCode, markTold, PhoneBindRequiredError, phoneBindMessage, RequestFailure } from './failures'

const portOf = (url: URL) => url.port || (url.protocol === 'https:' ? '443' : '80')

/** Token and signature are for the service alone, whatever address a request names. */
function isApiHost(url: URL): boolean {
  const own = new URL(settings.apiBaseUrl)
  return url.hostname === own.hostname && portOf(url) === portOf(own)
}

/** Puts the access token on requests; after a 401 renews the session and sends once more. */
export function createAuthInterceptor(session: Session): Interceptor {
  /** The user who sent each request: it must never be repeated with the next user's token. */
  const senders = new WeakMap<ApiRequest, number>()
  return {
    async onRequest(request) {
      if (request.extra.skipAuth) return
      senders.set(request, session.generation())
      const token = await session.readAccessToken()
      if (token && isApiHost(request.url)) request.headers.set('Authorization', token)
      else request.headers.delete('Authorization')
    },
    async onError({ answer }, send) {
      if (answer?.status !== 401 || !isApiHost(answer.request.url)) return undefined
      session.rememberBanReason(answer.body)
      const { request } = answer
      const { skipAuth, authRetried } = request.extra
      if (skipAuth) return undefined
      /** The sign-in page tells that a session has ended: once, and not for each of its requests. */
      function hasEnded(refusal: ApiAnswer): boolean {
        const isOver = senders.get(request) !== session.generation()
        if (isOver) markTold(refusal)
        return isOver
      }
      if (hasEnded(answer) || authRetried) return undefined

      const known = await session.readAccessToken()
      if (!known || known === request.headers.get('Authorization')) {
        const outcome = await session.refreshSessionOnce()
        if (hasEnded(answer)) return undefined
        if (outcome === 'invalidSession') await session.signOutToLogin()
        if (hasEnded(answer) || outcome !== 'refreshed') return undefined
      }
      return send(copyRequest(request, { authRetried: true }))
    },
  }
}

const copyRequest = (request: ApiRequest, marks: ApiRequest['extra']): ApiRequest => ({
  ...request,
  headers: new Headers(request.headers),
  extra: { ...request.extra, ...marks },
})

/** Signs requests and keeps the service's time; sends once more when the clocks were too far apart. */
export const signingInterceptor: Interceptor = {
  onRequest({ method, url, headers, body }) {
    const key = isApiHost(url) ? loadSigningKey() : undefined
    if (!key) return
    const signature = signRequest(key, method, url, digestBody(headers.get('content-type'), body))
    for (const [name, value] of Object.entries(signature)) headers.set(name, value)
  },
  onResponse({ headers, request }) {
    // a file may come from the browser's cache, with an old date
    if (request.answerAs !== 'file') updateServerClock(headers.get('date'))
  },
  onError({ answer }, send) {
    if (!answer) return undefined
    updateServerClock(answer.headers.get('date'))
    const signError = answer.status === 403 ? answer.headers.get('x-sign-error') : undefined
    // When a connection breaks before the answer, the browser sends the request again by itself. "replay" then means
    // that the service has already received the first one: its answer is lost, but it was not refused.
    if (signError === 'replay') throw new RequestFailure('connection')
    const isSkewed = signError === 'skew'
    if (!isSkewed || answer.request.extra.signRetried) return undefined
    return send(copyRequest(answer.request, { signRetried: true }))
  },
}

/** Shows what an answer says about the account: chat suspended, youth mode, an offer of help. */
export const complianceInterceptor: Interceptor = {
  onResponse(answer) {
    const restriction = restrictionFromEnvelope(answer.body)
    if (restriction) {
      markTold(answer)
      prompts.restriction(restriction)
      throw new RequestFailure('badAnswer', answer, restriction, restriction.message)
    }
    const envelope = asJsonObject(answer.body)
    const notice = [undefined, null, 200, 0, '200', '0'].includes(envelope?.code as never)
      ? findSafetyNotice(envelope?.data)
      : undefined
    if (notice) prompts.safety(notice)
  },
  onError({ answer, cause }) {
    const restriction = cause ? undefined : restrictionFromEnvelope(answer?.body)
    if (answer && restriction) {
      markTold(answer)
      prompts.restriction(restriction)
    }
    return undefined
  },
}

/** Opens the prompt to bind a phone number when the service refuses something without one. */
export const phoneBindInterceptor: Interceptor = {
  onResponse(answer) {
    if (!hasPhoneBindCode(answer.body)) return
    demandPhoneBinding(answer)
    const message = phoneBindMessage(answer.body)
    throw new RequestFailure('badAnswer', answer, new PhoneBindRequiredError(message), message)
  },
  onError({ answer, cause }) {
    if (answer && !cause && hasPhoneBindCode(answer.body)) demandPhoneBinding(answer)
    return undefined
  },
}

function demandPhoneBinding(answer: ApiAnswer) {
  const { request, body } = answer
  markPhoneBindingRequired()
  if (request.extra.skipPhoneBindPrompt || request.url.pathname.includes('/login/')) return
  markTold(answer)
  Promise.resolve(phoneBindMessage(body))
    .then(prompts.bindPhone)
    .catch((error: Error) => console.error(`[绑定手机号] 弹出提示失败: ${error.name}`))
}
