import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import { session } from '@/core/session'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'
import { takeTextPlace } from './keptPlace'

/** Nobody comes back for all that they ever left unfinished, and the device has room for a few megabytes. */
const MOST_DRAFTS = 60

function parseDrafts(text: string | undefined): JsonObject {
  try {
    return asJsonObject(parseJson(text ?? '{}')) ?? {}
  } catch (error) {
    console.debug('草稿读取失败', error)
    return {}
  }
}

const joinDrafts = (mine: string | undefined, left: string | undefined) =>
  JSON.stringify({ ...parseDrafts(left), ...parseDrafts(mine) })

/**
 * What the user has typed and not stored yet, each under a name of its own, such as the persona's id. It stays on the
 * device: a phone may end the app as soon as another one is in front.
 */
export function createKeptDrafts<D extends object | string>(
  name: string,
  readDraft: (kept: unknown) => D,
  store: UserPrefs = userPrefs(),
) {
  /** The latest last. */
  const drafts = new Map<string, D>()
  /** Another tab has its own. It is free for whoever signs in next. */
  const place = takeTextPlace(store, name, joinDrafts)
  const stopWatching = session.onUserChange(() => {
    stopWatching()
    void place.then(({ release }) => release())
  })

  /** A few kilobytes as a rule: each letter can be kept as it is typed. */
  async function save() {
    await loading
    const { key } = await place
    if (drafts.size > 0) await store.write(key, JSON.stringify(Object.fromEntries(drafts)))
    else await store.remove(key)
  }

  async function load() {
    const { text } = await place
    for (const [id, draft] of Object.entries(parseDrafts(text))) if (!drafts.has(id)) drafts.set(id, readDraft(draft))
  }
  const loading = load()

  return {
    ready: () => loading,
    get: (id: string) => drafts.get(id),
    all: () => [...drafts],
    /** Without a draft the text is given up. */
    set(id: string, draft?: D) {
      if (drafts.get(id) === draft) return
      drafts.delete(id)
      if (draft !== undefined) drafts.set(id, draft)
      const [oldest] = drafts.keys()
      if (drafts.size > MOST_DRAFTS && oldest !== undefined) drafts.delete(oldest)
      void save()
    },
    clear() {
      drafts.clear()
      return save()
    },
  }
}
