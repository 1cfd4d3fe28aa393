import { secureStore } from '@/platform/secureStore'
import { type ApiClient, buildClient } from './api/client'
import { RequestFailure } from './api/failures'
import { signingInterceptor } from './api/interceptors'
import { pickMessageText } from './fields'
import { asJsonObject, type JsonObject, parseJson, readInt, readText } from './json'
import { phoneBindingStatus } from './phoneBinding'

export type RefreshOutcome = 'refreshed' | 'invalidSession' | 'networkUnavailable'

const KEYS = { access: 'token', refresh: 'refresh_token', user: 'user_id' } as const
const LOGIN_GUARD_MS = 500
/**
 * So soon after a refresh another one brings nothing: without an answer each refused request would ask for its own, and
 * a token that is refused while it is new is no better the next time.
 */
const REST_MS = 2000
/** Nobody looks at a start that waits for the network for longer. */
const START_PATIENCE_MS = 8000

/** Renews and ends sessions. It adds no token by itself and never waits for a refresh that it is part of. */
export const sessionClient: ApiClient = buildClient({ interceptors: [signingInterceptor], receiveTimeout: 20_000 })

/** Tabs share one session, so only one of them may renew it at a time. */
const takeTurn = <T>(run: () => Promise<T>): Promise<T> =>
  globalThis.navigator?.locks ? navigator.locks.request('session', run) : run()

/** The signed-in user's tokens. Nobody else touches their three keys in the secure store. */
export function createSession(store = secureStore, client = sessionClient) {
  /** Read once, then kept: a promise, so that a slow first read can't overwrite what was saved meanwhile. */
  let access: Promise<string | undefined> | undefined
  let refresh: Promise<string | undefined> | undefined
  /** Whose tokens these are: another tab may have signed in somebody else since they were read. */
  let owner: Promise<string | undefined> | undefined
  let running: Promise<RefreshOutcome> | undefined
  let restsUntil = 0
  let generation = 0
  let banReason: string | undefined
  let isOpeningLogin = false
  const watchers = new Set<(userId: string | undefined) => void>()

  /** One after the other, so that a sign-out's deletions never hit the tokens of the next sign-in. */
  let writes: Promise<unknown> = Promise.resolve()
  const writeInOrder = (...steps: (() => Promise<void>)[]): Promise<void> => {
    const run = writes.then(async () => {
      for (const step of steps) await step()
    })
    writes = run.catch(() => {})
    return run
  }
  const keep = (key: string, value: string | undefined) => () => (value ? store.write(key, value) : store.remove(key))

  const readAccessToken = () => {
    owner ??= readUserId()
    access ??= store.read(KEYS.access).catch((error) => {
      access = undefined
      throw error
    })
    return access
  }
  const readRefreshToken = () => {
    refresh ??= store.read(KEYS.refresh).catch((error) => {
      refresh = undefined
      throw error
    })
    return refresh
  }
  const readUserId = async () => {
    await writes
    return (await store.read(KEYS.user)) || undefined
  }
  const tellWatchers = (userId: string | undefined) => {
    for (const watcher of watchers) watcher(userId)
  }

  const storeTokens = (accessToken: string, refreshToken: string | undefined) => {
    access = Promise.resolve(accessToken)
    refresh = Promise.resolve(refreshToken || undefined)
    return writeInOrder(keep(KEYS.access, accessToken), keep(KEYS.refresh, refreshToken))
  }

  /** Of a new sign-in: whatever the last user's requests and refreshes still bring is dropped. */
  const saveTokens = (accessToken: string, refreshToken?: string): Promise<void> => {
    generation++
    running = undefined
    restsUntil = 0
    banReason = undefined
    return storeTokens(accessToken, refreshToken)
  }

  const saveUserId = async (userId: string): Promise<void> => {
    const before = await readUserId()
    owner = Promise.resolve(userId)
    await writeInOrder(keep(KEYS.user, userId))
    if (before !== userId) tellWatchers(userId)
  }

  const clearSession = (): Promise<void> => {
    generation++
    running = undefined
    access = Promise.resolve(undefined)
    refresh = Promise.resolve(undefined)
    owner = Promise.resolve(undefined)
    const removal = writeInOrder(...Object.values(KEYS).map((key) => () => store.remove(key)))
    tellWatchers(undefined)
    return removal
  }

  const rememberBanReason = (body: unknown) => {
    const message = pickMessageText(readBody(body), ['message', 'msg'])
    if (message?.includes('封禁')) banReason = message
  }

  const refreshSession = async (): Promise<RefreshOutcome> => {
    const mine = generation
    try {
      const known = await readAccessToken()
      // Another tab may have renewed the session, and with that ended the tokens that this one knows.
      const isOwn = (await readUserId()) === (await owner)
      const [accessToken, refreshToken] = [await store.read(KEYS.access), await store.read(KEYS.refresh)]
      if (!isOwn || mine !== generation) return 'networkUnavailable'
      access = Promise.resolve(accessToken)
      refresh = Promise.resolve(refreshToken)
      if (accessToken && accessToken !== known) return 'refreshed'
      if (!accessToken && !refreshToken) return 'invalidSession'
      if (Date.now() < restsUntil) return 'networkUnavailable'
      const call = refreshToken
        ? client.apiPost('/login/refresh', { body: { refresh_token: refreshToken } })
        : client.apiPost('/auth/session/upgrade', { options: { headers: { Authorization: accessToken ?? '' } } })
      const { success, data } = await call.finally(() => {
        if (mine === generation) restsUntil = Date.now() + REST_MS
      })
      const fields = success ? asJsonObject(data) : undefined
      if (!fields || mine !== generation) return 'networkUnavailable'
      const newAccess = pickMessageText(fields, ['token', 'access_token'])
      const newRefresh = pickMessageText(fields, ['refresh_token', 'refreshToken'])
      if (!newAccess || !newRefresh) throw new Error('刷新响应缺少令牌')
      await storeTokens(newAccess, newRefresh)
      const userId = pickMessageText(fields, ['user_id', 'userId'])
      if (userId && mine === generation) await saveUserId(userId)
      return 'refreshed'
    } catch (error) {
      const answer = error instanceof RequestFailure ? error.answer : undefined
      if (mine !== generation || ![400, 401, 403].includes(answer?.status ?? 0)) return 'networkUnavailable'
      rememberBanReason(answer?.body)
      return 'invalidSession'
    }
  }

  /** However many ask meanwhile, in however many tabs, one request goes out. */
  const refreshSessionOnce = (): Promise<RefreshOutcome> => {
    if (running) return running
    const run = takeTurn(refreshSession).finally(() => {
      if (running === run) running = undefined
    })
    running = run
    return run
  }

  globalThis.addEventListener?.('online', () => {
    restsUntil = 0
  })

  const self = {
    readAccessToken,
    readRefreshToken,
    readUserId,
    saveTokens,
    saveUserId,
    clearSession,
    refreshSessionOnce,
    rememberBanReason,

    /** Rises with every sign-in and sign-out: what was begun under another number belongs to another user. */
    generation: () => generation,

    /** Whether the stored session can be used, renewing it where it must be. No network is no reason to say no. */
    async ensureSession(): Promise<boolean> {
      const accessToken = await readAccessToken()
      if (!accessToken || !(await readUserId())) return false
      const canRefresh = await readRefreshToken()
      if (canRefresh && hasTokenId(accessToken) && !expiresWithin(accessToken, 300)) return true
      if (!canRefresh && !expiresWithin(accessToken, 0)) {
        void refreshSessionOnce().then((outcome) => (outcome === 'invalidSession' ? self.signOutToLogin() : undefined))
        return true
      }
      if ((await refreshSessionOnce()) !== 'invalidSession') return true
      await clearSession()
      return false
    },

    /**
     * The same for the start of the app. When the service takes too long, the user goes on with what is known, after
     * `tellSlow`; a refusal that comes later leads to the sign-in page.
     */
    async ensureSessionAtStart(tellSlow: () => void): Promise<boolean> {
      const answer = self.ensureSession()
      let patience: ReturnType<typeof setTimeout> | undefined
      const early = await Promise.race([
        answer,
        new Promise<undefined>((done) => {
          patience = setTimeout(() => done(undefined), START_PATIENCE_MS)
        }),
      ])
      clearTimeout(patience)
      if (early !== undefined) return early
      tellSlow()
      answer.then((isValid) => (isValid ? undefined : self.signOutToLogin())).catch(() => {})
      return true
    },

    /** Opens the sign-in page in place of everything; the app puts the way there in at start. */
    onSignedOut: undefined as (() => void) | undefined,

    /** For a session that the service refuses. Several failures together open the sign-in page once. */
    async signOutToLogin(): Promise<void> {
      await clearSession()
      if (isOpeningLogin || !self.onSignedOut) return
      isOpeningLogin = true
      setTimeout(() => {
        isOpeningLogin = false
      }, LOGIN_GUARD_MS)
      self.onSignedOut()
    },

    /** The user's own wish: gone from here at once, the service hears of it afterwards. The caller navigates. */
    async signOut(): Promise<void> {
      const [accessToken, refreshToken] = [await readAccessToken(), await readRefreshToken()]
      await clearSession()
      if (!accessToken) return
      const body = { refresh_token: refreshToken ?? null }
      client
        .apiPost('/auth/session/logout', { body, options: { headers: { Authorization: accessToken } } })
        .catch(() => {})
    },

    /** Why the account was banned, for the sign-in page; reading it clears it. */
    takeBanReason(): string | undefined {
      const notice = banReason
      banReason = undefined
      return notice
    },

    /** Called with the new user's id, or with nothing at a sign-out. Answers the way to stop. */
    onUserChange(watcher: (userId: string | undefined) => void): () => void {
      watchers.add(watcher)
      return () => watchers.delete(watcher)
    },
  }
  return self
}

export type Session = ReturnType<typeof createSession>

function readBody(body: unknown): JsonObject {
  if (typeof body !== 'string') return asJsonObject(body) ?? {}
  try {
    return asJsonObject(parseJson(body)) ?? {}
  } catch {
    return {}
  }
}

/** Nothing for a token that can't be read. */
function decodeTokenClaims(token: string): JsonObject | undefined {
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
const hasTokenId = (token: string) => readText(decodeTokenClaims(token)?.jti) !== ''

/** A token without a readable end, or with an absurd one, counts as expired. */
function expiresWithin(token: string, seconds: number): boolean {
  const end = readInt(decodeTokenClaims(token)?.exp) * 1000
  return Number.isNaN(new Date(end).getTime()) || Date.now() + seconds * 1000 >= end
}

export const session: Session = createSession()

session.onUserChange(phoneBindingStatus.reset)
