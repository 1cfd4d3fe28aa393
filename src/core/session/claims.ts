import { asJsonObject, type JsonObject, readInt, readText } from '../json'

/** What an access token says of itself; nothing where it can't be read. */
function decodeClaims(token: string): JsonObject | undefined {
  const parts = token.split('.')
  if (parts.length !== 3) return undefined
  try {
    const text = atob((parts[1] ?? '').replaceAll('-', '+').replaceAll('_', '/'))
    return asJsonObject(JSON.parse(new TextDecoder().decode(Uint8Array.from(text, (c) => c.charCodeAt(0)))))
  } catch {
    return undefined
  }
}

/** Tokens from before there were refresh tokens have no id. */
export const hasTokenId = (token: string): boolean => readText(decodeClaims(token)?.jti) !== ''

/** A token without a readable end, or with an absurd one, counts as expired. */
export function expiresWithin(token: string, seconds: number): boolean {
  const end = readInt(decodeClaims(token)?.exp) * 1000
  return Number.isNaN(new Date(end).getTime()) || Date.now() + seconds * 1000 >= end
}
