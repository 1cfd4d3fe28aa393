/*
 * Issues pairs of an access and a refresh token, signed with HMAC, and reads them back by
 * computing the signature again. Both tokens of a pair carry the same session id, and ending works
 * on that id: ended ids are kept in memory and looked up at each read.
 */
import { createHmac, randomUUID, timingSafeEqual } from 'node:crypto'
import { asJsonObject, parseJson } from '@/core/json'

const ACCESS_SECONDS = 2 * 3600
const REFRESH_SECONDS = 60 * 86400

export interface TokenPair {
  token: string
  refresh_token: string
}

/**
 * Makes and reads tokens in the usual three-part form with "jti" and "exp". They are valid without any stored state, so
 * sessions survive a restart with the same secret.
 */
export function tokenMint(secret: Uint8Array, now: () => number, accessSeconds = ACCESS_SECONDS) {
  const ended = new Set<string>()
  const sessions = new Map<string, Set<string>>()
  // `endAll` reaches only sessions noted here. Reading a valid token notes its session too, which
  // fills the map again after a restart.
  const remember = (userId: string, session: string) =>
    sessions.set(userId, (sessions.get(userId) ?? new Set()).add(session))
  const sign = (text: string) => createHmac('sha256', secret).update(text).digest('base64url')
  const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url')
  const make = (use: string, userId: string, seconds: number, session: string) => {
    remember(userId, session)
    const exp = Math.floor(now() / 1000) + seconds
    const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode({ sub: userId, use, sid: session, jti: randomUUID(), exp })}`
    return `${text}.${sign(text)}`
  }
  const read = (use: string, token: string) => {
    const [head, claims, signature = ''] = token.split('.')
    const expected = Buffer.from(sign(`${head}.${claims}`))
    const given = Buffer.from(signature)
    // `timingSafeEqual` throws when the lengths differ, so they are compared first. The claims are
    // parsed only after the signature matched.
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined
    const { sub, sid, exp, ...rest } = asJsonObject(parseJson(Buffer.from(claims ?? '', 'base64url').toString())) ?? {}
    // `use` keeps a refresh token from passing as an access token. With `exp` 8200, the token is
    // refused from 8200000 ms on.
    if (rest.use !== use || Number(exp) * 1000 <= now() || ended.has(String(sid))) return undefined
    remember(String(sub), String(sid))
    return { userId: String(sub), session: String(sid) }
  }
  return {
    issue: (userId: string, options: { seconds?: number; session?: string } = {}): TokenPair => {
      // A given session id is kept, so ending it refuses older and newer pairs alike.
      // `options.seconds` changes only the access token.
      const session = options.session ?? randomUUID()
      return {
        token: make('access', userId, options.seconds ?? accessSeconds, session),
        refresh_token: make('refresh', userId, REFRESH_SECONDS, session),
      }
    },
    readAccess: (token: string) => read('access', token),
    readRefresh: (token: string) => read('refresh', token),
    /** Both tokens of the session are refused from now on. */
    end: (session: string) => void ended.add(session),
    /** Signs the person out on all devices. */
    endAll(userId: string) {
      for (const session of sessions.get(userId) ?? []) ended.add(session)
    },
  }
}
