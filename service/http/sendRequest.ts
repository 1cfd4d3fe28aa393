/*
 * Signs the newline-joined text that `signatureCheck` rebuilds on the other side, then sends it by
 * `fetch` and returns the response unread, whatever its status.
 */
import { createHmac, randomBytes } from 'node:crypto'
import type { PageSettings } from '../server'
import { digestBody } from './signature'

/** Sends a signed request like the app does, for tests of the service. */
export async function sendRequest(
  { url, settings }: { url: string; settings: PageSettings },
  method: string,
  target: string,
  options: { token?: string; body?: unknown; headers?: Record<string, string>; at?: number } = {},
) {
  const contentType = options.headers?.['content-type'] ?? 'application/json'
  const body = options.body === undefined ? undefined : JSON.stringify(options.body)
  // `at` is in milliseconds, the header in seconds: 1700000000999 becomes "1700000000".
  const time = String(Math.floor((options.at ?? Date.now()) / 1000))
  const nonce = randomBytes(16).toString('hex')
  // The group keeps all text after the first "?", so "/a?b=1?c" gives "/a" and "b=1?c".
  const [path = '', query = ''] = target.split(/\?(.*)/s)
  const digest = digestBody(contentType, new TextEncoder().encode(body ?? ''))
  // `method` must be upper case, because the check signs it in upper case. `options.headers` comes
  // last and can replace the signature's headers.
  const answer = await fetch(url + target, {
    method,
    body,
    headers: {
      'content-type': contentType,
      'x-sign-ts': time,
      'x-sign-nonce': nonce,
      'x-sign-kid': settings.signingKeyId,
      'x-sign': createHmac('sha256', Buffer.from(settings.signingKey, 'hex'))
        .update(['v1', method, path, query, time, nonce, digest].join('\n'))
        .digest('hex'),
      ...(options.token && { authorization: options.token }),
      ...options.headers,
    },
  })
  return answer
}
