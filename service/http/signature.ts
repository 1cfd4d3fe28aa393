import { createHash, createHmac, timingSafeEqual } from 'node:crypto'
import { refuse } from './answers'

const ALLOWED_SKEW_SECONDS = 300

export interface SignedRequest {
  method: string
  /** Path and query as they were sent, percent-encoding included. */
  target: string
  header: (name: string) => string | undefined
  body: Uint8Array
}

/** Only the part before ";" counts: the random boundary of a form may contain "json". */
export const isJson = (contentType: string) => /^[^;]*json/i.test(contentType)

export function digestBody(contentType: string, body: Uint8Array): string {
  if (body.length === 0 || !isJson(contentType)) return '-'
  return createHash('sha256').update(body).digest('hex')
}

/** Checks that a request was signed by the app, recently, and wasn't changed or repeated. */
export function signatureCheck(key: Uint8Array, keyId: string, now: () => number) {
  const nonces = new Map<string, number>()
  return ({ method, target, header, body }: SignedRequest) => {
    const fail = (reason: string, message: string) =>
      refuse(403, message, { status: 403, headers: { 'x-sign-error': reason }, wrong: `signature: ${reason}` })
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
    if (!/^[0-9a-f]{32}$/.test(nonce) || nonces.has(nonce)) throw fail('replay', '重复的请求')
    nonces.set(nonce, seconds)
    if (nonces.size > 5000)
      for (const [old, at] of nonces) if (at < seconds - 2 * ALLOWED_SKEW_SECONDS) nonces.delete(old)
  }
}
