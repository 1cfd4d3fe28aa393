import { asJsonObject, isAbsent, textOf } from '@/core/json'
import { hasHost, nativeChannel, setBrowserForm } from '@/platform/host'
import { queryScreenProtection } from './api'

/** An agent of the app itself, or a friend on the simulated phone. */
export type AgentKind = 'ORDINARY' | 'SIM_QQ'

const KNOWN_FOR = 300_000
/** After a failed request, agents count as unprotected for this time. */
const GUESSED_FOR = 30_000
const BATCH = 100

export interface ScreenProtectionInputs {
  /** Returns the answer's data. */
  query(agentType: AgentKind, agentIds: string[]): Promise<unknown>
  setSecure(secure: boolean): Promise<unknown>
  now(): number
}

/**
 * Authors can forbid screenshots of their agents. This finds out which agents are protected, and blocks screenshots
 * between `hold()` and `release()`. Each `hold()` needs its own `release()`.
 */
export function createScreenProtection({ query, setSecure, now }: ScreenProtectionInputs) {
  const cache = new Map<string, { isProtected: boolean; expiresAt: number }>()
  const pending = new Map<string, Promise<void>>()
  let holders = 0
  let isSecure = false

  const keyOf = (kind: AgentKind, id: string) => `${kind}:${id}`
  const freshEntry = (kind: AgentKind, id: string) => {
    const entry = cache.get(keyOf(kind, id))
    return entry && entry.expiresAt > now() ? entry : undefined
  }

  async function askService(kind: AgentKind, ids: string[]): Promise<Set<string> | undefined> {
    try {
      const listed = asJsonObject(await query(kind, ids))?.protectedIds
      return Array.isArray(listed) ? new Set(listed.filter((id) => !isAbsent(id)).map(textOf)) : undefined
    } catch (error) {
      console.warn('查询防截图设置失败：', error)
      return undefined
    }
  }

  async function queryProtection(kind: AgentKind, ids: string[]) {
    const listed = await askService(kind, ids)
    const expiresAt = now() + (listed ? KNOWN_FOR : GUESSED_FOR)
    for (const id of ids) cache.set(keyOf(kind, id), { isProtected: listed?.has(id) ?? false, expiresAt })
  }

  /** Until the answer arrives, other calls for the same agents wait for it. */
  function ask(kind: AgentKind, ids: string[]): Promise<void> {
    const keys = ids.map((id) => keyOf(kind, id))
    const running = queryProtection(kind, ids).finally(() => {
      for (const key of keys) pending.delete(key)
    })
    for (const key of keys) pending.set(key, running)
    return running
  }

  function applySecure() {
    const wanted = holders > 0
    if (wanted === isSecure) return
    isSecure = wanted
    setSecure(wanted).catch((error) => console.warn('设置防截图失败：', error))
  }

  return {
    async isProtected(kind: AgentKind, id: string): Promise<boolean> {
      if (!id) return false
      const known = freshEntry(kind, id)
      if (known) return known.isProtected
      const key = keyOf(kind, id)
      await (pending.get(key) ?? ask(kind, [id]))
      return cache.get(key)?.isProtected ?? false
    },

    /** For lists: asks for all agents at once, so that opening one of them needs no further request. */
    async prefetch(ids: readonly string[], kind: AgentKind = 'ORDINARY') {
      const wanted = [...new Set(ids)].filter((id) => id && !freshEntry(kind, id) && !pending.has(keyOf(kind, id)))
      for (let start = 0; start < wanted.length; start += BATCH) await ask(kind, wanted.slice(start, start + BATCH))
    },

    hold() {
      holders++
      applySecure()
    },
    release() {
      holders = Math.max(0, holders - 1)
      applySecure()
    },
  }
}

const CHANNEL = 'com.tidewell/screen_security'

// Browsers can't block screenshots, so the service isn't asked there.
setBrowserForm(CHANNEL, () => undefined)
const NOTHING_PROTECTED = { protectedIds: [] }

export const screenProtection = createScreenProtection({
  query: async (kind, ids) => (hasHost() ? queryScreenProtection(kind, ids) : NOTHING_PROTECTED),
  setSecure: (secure) => nativeChannel(CHANNEL).invoke('setSecure', { secure }),
  now: Date.now,
})
