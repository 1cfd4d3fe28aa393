import { takeTurn } from '@/platform/tabLock'
import type { ApiClient } from '../api/client'
import type { ApiAnswer } from '../api/exchange'
import { RequestFailure } from '../api/failures'
import { pickMessageText } from '../fields'
import { asJsonObject } from '../json'
import type { TokenKeeper, Tokens } from './tokens'

export type RefreshOutcome = 'refreshed' | 'invalidSession' | 'networkUnavailable'

/**
 * So soon after a refresh another one brings nothing: without an answer each refused request would ask for its own, and
 * a token that is refused while it is new is no better the next time.
 */
const REST_MS = 2000

/** What to do about an old token: ask the service, or nothing, with this outcome. */
export function planRenewal(known: Tokens, stored: Tokens, isResting: boolean): 'ask' | RefreshOutcome {
  // Somebody else has signed in in another tab, and this one is about to start anew.
  if (stored.userId !== known.userId) return 'networkUnavailable'
  // Another tab has renewed the session, and with that ended the tokens that this one knows.
  if (stored.access && stored.access !== known.access) return 'refreshed'
  if (!stored.access && !stored.refresh) return 'invalidSession'
  return isResting ? 'networkUnavailable' : 'ask'
}

/**
 * Whether the service refuses to renew the session. The web page of a firewall says nothing about the session, nor does
 * a refused signature: the key may have changed since the app was loaded.
 */
export function endsSession({ status, headers, body }: Pick<ApiAnswer, 'status' | 'headers' | 'body'>): boolean {
  const isWebPage = typeof body === 'string' && body.trimStart().startsWith('<')
  return [400, 401, 403].includes(status) && !isWebPage && !headers.has('x-sign-error')
}

/** Tokens from before there were refresh tokens are exchanged for a pair. */
const askForTokens = ({ apiPost }: ApiClient, { access = '', refresh }: Tokens) =>
  refresh
    ? apiPost('/login/refresh', { body: { refresh_token: refresh } })
    : apiPost('/auth/session/upgrade', { options: { headers: { Authorization: access } } })

/** Nothing when the service has given no pair of tokens. */
function readNewTokens({ success, data }: Awaited<ReturnType<typeof askForTokens>>): Tokens | undefined {
  const fields = (success && asJsonObject(data)) || {}
  const access = pickMessageText(fields, ['token', 'access_token'])
  const refresh = pickMessageText(fields, ['refresh_token', 'refreshToken'])
  const userId = pickMessageText(fields, ['user_id', 'userId'])
  return access && refresh ? { access, refresh, ...(userId && { userId }) } : undefined
}

interface RenewalInputs {
  readonly tokens: TokenKeeper
  readonly client: ApiClient
  save(tokens: Tokens): Promise<unknown>
  /** The service has ended the session, with this answer. */
  onRefused(body: unknown): void
}

/** Renews the session of one user. Once closed it changes nothing any more, whatever is still on its way. */
export function createRenewal({ tokens, client, save, onRefused }: RenewalInputs) {
  const end = new AbortController()
  const { signal } = end
  let running: Promise<RefreshOutcome> | undefined
  let restsUntil = 0
  globalThis.addEventListener?.('online', () => (restsUntil = 0), { signal })

  async function renew(): Promise<RefreshOutcome> {
    try {
      const [known, stored] = [await tokens.read(), await tokens.readStored()]
      if (signal.aborted) return 'networkUnavailable'
      const plan = planRenewal(known, stored, Date.now() < restsUntil)
      if (plan === 'refreshed') tokens.adopt(stored)
      if (plan !== 'ask') return plan

      const answer = await askForTokens(client, stored).finally(() => {
        restsUntil = Date.now() + REST_MS
      })
      const renewed = readNewTokens(answer)
      if (!renewed || signal.aborted) return 'networkUnavailable'
      await save(renewed)
      return 'refreshed'
    } catch (error) {
      const answer = error instanceof RequestFailure ? error.answer : undefined
      if (signal.aborted || !answer || !endsSession(answer)) return 'networkUnavailable'
      onRefused(answer.body)
      return 'invalidSession'
    }
  }

  return {
    /** However many ask meanwhile, in however many tabs, one request goes out. */
    renewOnce(): Promise<RefreshOutcome> {
      // tabs share one session, so only one of them may renew it at a time
      running ??= takeTurn('session', renew).finally(() => {
        running = undefined
      })
      return running
    },
    close: () => end.abort(),
  }
}
