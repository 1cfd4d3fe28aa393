import { createHash, createHmac, timingSafeEqual } from 'node:crypto'
import { refuse } from './answers'

const ALLOWED_SKEW_SECONDS = 300

export interface SignedRequest {
  method: string
  /** Path and query as they were sent, percent-encoding included. */
  target: string
  header: (name: string) => string | undefined
  body: Uint8Array
  /** Aborted when the connection breaks before the answer. */
  signal?: AbortSignal
}

/** Only the part before ";" counts: the random boundary of a form may contain "json". */
export const isJson = (contentType: string) => /^[^;]*json/i.test(contentType)

export function digestBody(contentType: string, body: Uint8Array): string {
  if (body.length === 0 || !isJson(contentType)) return '-'
  return createHash('sha256').update(body).digest('hex')
}

/** Checks that a request was signed by the app, recently, and wasn't changed or repeated. */
export function signatureCheck(key: Uint8Array, keyId: string, now: () => number) {
  const nonces = new Map<string, { seconds: number; signal?: AbortSignal }>()
  return ({ method, target, header, body, signal }: SignedRequest) => {
    const fail = (reason: string, message: string, isFault = true) =>
      refuse(403, message, {
        status: 403,
        headers: { 'x-sign-error': reason },
        wrong: isFault ? `signature: ${reason}` : undefined,
      })
    const [time = '', nonce = '', kid = '', sign = ''] = ['ts', 'nonce', 'kid', ''].map(
      (part) => header(part ? `x-sign-${part}` : 'x-sign') ?? '',
    )
    if (!time || !sign) throw fail('missing', '请求未签名')
    if (kid !== keyId) throw fail('key', '签名密钥无效')
    const seconds = Math.floor(now() / 1000)
    // written so that NaN is refused, too
    if (!(Math.abs(Number(time) - seconds) <= ALLOWED_SKEW_SECONDS)) throw fail('skew', '请求已过期')
    const [path = '', query = ''] = target.split(/\?(.*)/s)
    const lines = ['v1', method.toUpperCase(), path, query, time, nonce, digestBody(header('content-type') ?? '', body)]
    const expected = createHmac('sha256', key).update(lines.join('\n')).digest()
    const given = Buffer.from(sign, 'hex')
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) throw fail('mismatch', '签名错误')
    // a browser sends a request again by itself when the connection has broken before the answer
    const isFault = !nonces.get(nonce)?.signal?.aborted
    if (!/^[0-9a-f]{32}$/.test(nonce) || nonces.has(nonce)) throw fail('replay', '重复的请求', isFault)
    nonces.set(nonce, { seconds, signal })
    if (nonces.size > 5000)
      for (const [old, first] of nonces) if (first.seconds < seconds - 2 * ALLOWED_SKEW_SECONDS) nonces.delete(old)
  }
}
