import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import { session } from '@/core/session'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'
import { takeTextPlace } from './keptPlace'

/** The device can only store a few megabytes, so the oldest drafts are dropped. */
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
 * Stores unfinished records on the device, each under its id, such as a persona's. A phone may end the app as soon as
 * it is in the background.
 */
export function createKeptDrafts<D extends object | string>(
  name: string,
  readDraft: (kept: unknown) => D,
  store: UserPrefs = userPrefs(),
) {
  /** The latest one is last. */
  const drafts = new Map<string, D>()
  /** Each tab has its own place. It is released when another user signs in. */
  const place = takeTextPlace(store, name, joinDrafts)
  const stopWatching = session.onUserChange(() => {
    stopWatching()
    void place.then(({ release }) => release())
  })

  /** Usually a few kilobytes, so it can be called for each letter. */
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
    /** Without `draft` the stored one is removed. */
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
