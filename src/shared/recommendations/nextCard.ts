import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'

const KEY = 'next_home_card'

/** The card behind the one that is looked at, as the service gave it: home begins with it at the next start. */
export const nextCard = perUser(() => {
  const prefs = userPrefs()
  const read = async () => {
    const text = await prefs.readText(KEY)
    return text ? asJsonObject(parseJson(text)) : undefined
  }
  /** Read once: whoever decides where the app begins asks for it, too. */
  let kept: Promise<JsonObject | undefined> | undefined
  return {
    read() {
      kept ??= read().catch(() => undefined)
      return kept
    },
    async keep(card: JsonObject | undefined) {
      kept = Promise.resolve(card)
      await (card ? prefs.write(KEY, JSON.stringify(card)) : prefs.remove(KEY))
    },
  }
})
