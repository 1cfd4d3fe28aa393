import { asJsonObject, parseJson, readRawText } from '@/core/json'
import { session } from '@/core/session'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'
import { takePlace } from '@/shared/keptPlace'
import { type PersonaDraft, readPersonaSex } from './persona'

const KEY = 'persona_drafts_v1'

const readDraft = (value: unknown): PersonaDraft => {
  const object = asJsonObject(value) ?? {}
  return {
    title: readRawText(object.title),
    personaName: readRawText(object.personaName),
    personaSex: readPersonaSex(object.personaSex),
    personaPrompt: readRawText(object.personaPrompt),
    pokeText: readRawText(object.pokeText),
  }
}

/**
 * What the user has typed and not stored yet, by persona. It stays on the device: a phone may end the app as soon as
 * another one is in front.
 */
export function createPersonaDrafts(store: UserPrefs = userPrefs()) {
  const drafts = new Map<string, PersonaDraft>()
  /** Another tab has its own. It is free for whoever signs in next. */
  const place = takePlace(store, KEY)
  const stopWatching = session.onUserChange(() => {
    stopWatching()
    void place.then(({ release }) => release())
  })

  /** A few kilobytes at most: each letter can be kept as it is typed. */
  async function save() {
    const { key } = await place
    if (drafts.size > 0) await store.write(key, JSON.stringify(Object.fromEntries(drafts)))
    else await store.remove(key)
  }

  async function load() {
    try {
      const kept = asJsonObject(parseJson((await place).text ?? '{}')) ?? {}
      for (const [id, draft] of Object.entries(kept)) if (!drafts.has(id)) drafts.set(id, readDraft(draft))
    } catch (error) {
      console.debug('人设草稿读取失败', error)
    }
  }

  return {
    ready: load(),
    get: (id: string) => drafts.get(id),
    all: () => [...drafts],
    /** Without a draft the text is given up. */
    set(id: string, draft?: PersonaDraft) {
      if (draft) drafts.set(id, draft)
      else drafts.delete(id)
      void save()
    },
  }
}
