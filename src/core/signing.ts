import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes, randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { settings } from './settings'

/**
 * Requests to the service carry a signature, so that it can tell that they come from the app and that nobody
 * changed or repeated them. The browser's own crypto won't do: it is missing on pages without TLS, and it
 * answers later, while a socket must be opened at once.
 */

/** Seconds by which the service's clock is ahead of ours. */
let serverClockOffset = 0

/** Takes the "date" header of any answer. One that can't be read changes nothing. */
export function updateServerClock(dateText: string | null) {
  const time = Date.parse(dateText ?? '')
  if (!Number.isNaN(time)) serverClockOffset = Math.trunc((time - Date.now()) / 1000)
}

/** Now by the service's clock, in milliseconds. Its answers tell it to the second, and arrive a little late. */
export const serviceTime = (): number => Date.now() + serverClockOffset * 1000

/** What the service dates later than `time` may have been made after it: it is never more wrong than this. */
export const CLOCK_ERROR_MS = 5000

export function loadSigningKey(): Uint8Array | undefined {
  return settings.signingKey ? hexToBytes(settings.signingKey) : undefined
}

/** The part of a signature that stands for the body; forms and files aren't covered. */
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
