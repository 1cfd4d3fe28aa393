import { secureStore } from '@/platform/secureStore'
import { type ApiClient, buildClient } from '../api/client'
import { signingInterceptor } from '../api/interceptors'
import { phoneBindingStatus } from '../phoneBinding'
import { readBanReason } from './banReason'
import { expiresWithin, hasTokenId } from './claims'
import { createRenewal } from './renewal'
import { keepTokens, type Tokens } from './tokens'

/** Several requests that are refused together open the sign-in page once. */
const LOGIN_GUARD_MS = 500
/** Nobody looks at a start that waits for the network for longer. */
const START_PATIENCE_MS = 8000

/** Renews and ends sessions. It adds no token by itself and never waits for a refresh that it is part of. */
export const sessionClient: ApiClient = buildClient({ interceptors: [signingInterceptor], receiveTimeout: 20_000 })

/** Who is signed in. */
export function createSession(store = secureStore, client = sessionClient) {
  const tokens = keepTokens(store)
  const watchers = new Set<(userId: string | undefined) => void>()
  let generation = 0
  let banReason: string | undefined
  let loginOpenedAt = Number.NEGATIVE_INFINITY

  const tellWatchers = (userId: string | undefined) => {
    for (const watcher of watchers) watcher(userId)
  }
  /** For whoever is signed in now. */
  async function save(changes: Tokens): Promise<void> {
    const mine = generation
    const before = await tokens.write(changes)
    const { userId } = changes
    if (userId && userId !== before.userId && mine === generation) tellWatchers(userId)
  }
  const rememberBanReason = (refusal: unknown) => {
    banReason = readBanReason(refusal) ?? banReason
  }

  const startRenewal = () => createRenewal({ tokens, client, save, onRefused: rememberBanReason })
  let renewal = startRenewal()

  /** Whatever the last user's requests still bring is dropped. */
  function leaveLastUser() {
    generation++
    renewal.close()
    renewal = startRenewal()
  }

  async function clearSession(): Promise<void> {
    leaveLastUser()
    const removal = tokens.write({ access: undefined, refresh: undefined, userId: undefined })
    tellWatchers(undefined)
    await removal
  }

  /** For a session that the service refuses. */
  async function signOutToLogin(): Promise<void> {
    await clearSession()
    if (!self.onSignedOut || Date.now() - loginOpenedAt < LOGIN_GUARD_MS) return
    loginOpenedAt = Date.now()
    self.onSignedOut(banReason !== undefined)
  }

  /** Whether the stored session can be used, renewing it where it must be. No network is no reason to say no. */
  async function ensureSession(): Promise<boolean> {
    const { access, refresh, userId } = await tokens.read()
    if (!access || !userId) return false
    if (refresh && hasTokenId(access) && !expiresWithin(access, 300)) return true
    const renewed = renewal.renewOnce()
    // From before there were refresh tokens: used as it is, and exchanged behind the scenes.
    if (!refresh && !expiresWithin(access, 0)) {
      void renewed.then((outcome) => (outcome === 'invalidSession' ? signOutToLogin() : undefined))
      return true
    }
    if ((await renewed) !== 'invalidSession') return true
    await clearSession()
    return false
  }

  const self = {
    readAccessToken: async () => (await tokens.read()).access,
    readRefreshToken: async () => (await tokens.read()).refresh,
    readUserId: async () => (await tokens.read()).userId,
    /** Whose session the device holds: another tab may have changed that. */
    readStoredUserId: async () => (await tokens.readStored()).userId,

    /** Of a new sign-in. */
    async saveTokens(access: string, refresh?: string): Promise<void> {
      leaveLastUser()
      banReason = undefined
      await save({ access, refresh })
    },
    saveUserId: (userId: string) => save({ userId }),
    clearSession,
    signOutToLogin,
    ensureSession,
    refreshSessionOnce: () => renewal.renewOnce(),
    rememberBanReason,

    /** Rises with every sign-in and sign-out: what was begun under another number belongs to another user. */
    generation: () => generation,

    /**
     * The same as `ensureSession` for the start of the app. When the service takes too long, the user goes on with what
     * is known, after `tellSlow`; a refusal that comes later leads to the sign-in page.
     */
    async ensureSessionAtStart(tellSlow: () => void): Promise<boolean> {
      const answer = ensureSession()
      const patience = new Promise<undefined>((done) => setTimeout(done, START_PATIENCE_MS))
      const early = await Promise.race([answer, patience])
      if (early !== undefined) return early
      tellSlow()
      answer.then((isValid) => (isValid ? undefined : signOutToLogin())).catch(() => {})
      return true
    },

    /** Opens the sign-in page in place of everything; the app puts the way there in at start. */
    onSignedOut: undefined as ((isBanned: boolean) => void) | undefined,

    /** The user's own wish: gone from here at once, the service hears of it afterwards. The caller navigates. */
    async signOut(): Promise<void> {
      const { access, refresh = null } = await tokens.read()
      await clearSession()
      if (!access) return
      const options = { headers: { Authorization: access } }
      client.apiPost('/auth/session/logout', { body: { refresh_token: refresh }, options }).catch(() => {})
    },

    /** Why the account was banned, for the sign-in page; reading it clears it. */
    takeBanReason(): string | undefined {
      const reason = banReason
      banReason = undefined
      return reason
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

export const session: Session = createSession()

session.onUserChange(phoneBindingStatus.reset)
