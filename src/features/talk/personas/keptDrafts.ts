import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import { session } from '@/core/session'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'
import { takePlace } from '@/shared/keptPlace'

/**
 * What the user has typed and not stored yet, by persona, agent or save. It stays on the device: a phone may end the
 * app as soon as another one is in front.
 */
export function createKeptDrafts<D extends object>(
  name: string,
  readDraft: (object: JsonObject) => D,
  store: UserPrefs = userPrefs(),
) {
  const drafts = new Map<string, D>()
  /** Another tab has its own. It is free for whoever signs in next. */
  const place = takePlace(store, name)
  const stopWatching = session.onUserChange(() => {
    stopWatching()
    void place.then(({ release }) => release())
  })

  /** A few kilobytes at most: each letter can be kept as it is typed. */
  async function save() {
    await loading
    const { key } = await place
    if (drafts.size > 0) await store.write(key, JSON.stringify(Object.fromEntries(drafts)))
    else await store.remove(key)
  }

  async function load() {
    try {
      const kept = asJsonObject(parseJson((await place).text ?? '{}')) ?? {}
      for (const [id, draft] of Object.entries(kept))
        if (!drafts.has(id)) drafts.set(id, readDraft(asJsonObject(draft) ?? {}))
    } catch (error) {
      console.debug('人设草稿读取失败', error)
    }
  }
  const loading = load()

  return {
    ready: () => loading,
    get: (id: string) => drafts.get(id),
    all: () => [...drafts],
    /** Without a draft the text is given up. */
    set(id: string, draft?: D) {
      if (draft) drafts.set(id, draft)
      else drafts.delete(id)
      void save()
    },
  }
}
