import type { SecureStore } from '@/platform/secureStore'

const KEYS = { access: 'token', refresh: 'refresh_token', userId: 'user_id' } as const

export interface Tokens {
  readonly access?: string | undefined
  readonly refresh?: string | undefined
  readonly userId?: string | undefined
}

export type TokenKeeper = ReturnType<typeof keepTokens>

/** The signed-in user's tokens. Nobody else touches their three keys in the secure store. */
export function keepTokens(store: SecureStore) {
  /** Read once: what lies on the device later may be another user's, who has signed in in another tab. */
  let known: Promise<Tokens> | undefined
  let writes: Promise<unknown> = Promise.resolve()

  async function readStored(): Promise<Tokens> {
    await writes
    const [access, refresh, userId] = await Promise.all(
      [KEYS.access, KEYS.refresh, KEYS.userId].map(async (key) => (await store.read(key)) || undefined),
    )
    return { access, refresh, userId }
  }

  function read(): Promise<Tokens> {
    known ??= readStored().catch((error) => {
      known = undefined
      throw error
    })
    return known
  }

  return {
    /** What this tab goes by. */
    read,
    /** What lies on the device now: other tabs write there, too. */
    readStored,
    /** For what another tab has stored. */
    adopt(tokens: Tokens) {
      known = Promise.resolve(tokens)
    },
    /**
     * Counts here at once. On the device one change follows the other, so that a sign-out's deletions never hit the
     * tokens of the next sign-in. Answers what was there before, when the device holds the change.
     */
    async write(changes: Tokens): Promise<Tokens> {
      const before = read().catch((): Tokens => ({}))
      known = before.then((tokens) => ({ ...tokens, ...changes }))
      const written = writes.then(async () => {
        for (const [name, value] of Object.entries(changes) as [keyof Tokens, string | undefined][])
          await (value ? store.write(KEYS[name], value) : store.remove(KEYS[name]))
      })
      writes = written.catch(() => {})
      await written
      return before
    },
  }
}
