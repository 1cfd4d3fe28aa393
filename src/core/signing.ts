import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes, randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { settings } from './settings'

/**
 * Requests are signed, so that the service knows that they come from the app and weren't changed or repeated. The
 * browser's own crypto can't be used: it is missing on pages without TLS, and it is asynchronous, while a socket must
 * be opened at once.
 */

/** Seconds by which the service's clock is ahead of ours. */
let serverClockOffset = 0

/** Reads the service's time from an answer's "date" header. An unreadable one is ignored. */
export function updateServerClock(dateText: string | null) {
  const time = Date.parse(dateText ?? '')
  if (!Number.isNaN(time)) serverClockOffset = Math.trunc((time - Date.now()) / 1000)
}

/** The service's time in milliseconds. It is only accurate to a second or two. */
export const serviceTime = (): number => Date.now() + serverClockOffset * 1000

/** The largest error of `serviceTime`. Allow for it when you compare times of the service with times of this device. */
export const CLOCK_ERROR_MS = 5000

export function loadSigningKey(): Uint8Array | undefined {
  return settings.signingKey ? hexToBytes(settings.signingKey) : undefined
}

/** The digest of the body that is signed. Forms and files aren't signed. */
export function digestBody(contentType: string | null, body: unknown): string {
  if (typeof body !== 'string' || body === '' || !contentType?.toLowerCase().includes('json')) return '-'
  return bytesToHex(sha256(utf8ToBytes(body)))
}

export function signRequest(key: Uint8Array, method: string, url: URL, bodyDigest: string): Record<string, string> {
  const time = String(Math.floor(Date.now() / 1000) + serverClockOffset)
  const nonce = bytesToHex(randomBytes(16))
  const lines = ['v1', method.toUpperCase(), url.pathname, url.search.slice(1), time, nonce, bodyDigest]
  return {
    'X-Sign-Ts': time,
    'X-Sign-Nonce': nonce,
    'X-Sign-Kid': settings.signingKeyId,
    'X-Sign': bytesToHex(hmac(sha256, key, utf8ToBytes(lines.join('\n')))),
  }
}

/** For a socket's opening request; nothing without a key. */
export function signGetUrl(url: URL): Record<string, string> {
  const key = loadSigningKey()
  return key ? signRequest(key, 'GET', url, '-') : {}
}
