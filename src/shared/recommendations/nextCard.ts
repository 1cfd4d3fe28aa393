import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'

const KEY = 'next_home_card'

/** The card after the visible one, as the service has sent it. At the next start, the home page begins with it. */
export const nextCard = perUser(() => {
  const prefs = userPrefs()
  const read = async () => {
    const text = await prefs.readText(KEY)
    return text ? asJsonObject(parseJson(text)) : undefined
  }
  /** Read only once, because the code that chooses the first page also needs it. */
  let kept: Promise<JsonObject | undefined> | undefined
  let known: JsonObject | undefined
  return {
    async read() {
      kept ??= read().catch(() => undefined)
      const mine = kept
      const card = await mine
      if (mine === kept) known = card
      return card
    },
    /** The card, if it was already read, so that a page can contain it from the first frame on. */
    known: () => known,
    /**
     * Also stores whether the user likes the card, because the service's lists don't contain that. With an empty heart,
     * a tap would remove the like.
     */
    async keep(card: JsonObject | undefined, isLiked?: Promise<boolean>) {
      known = card
      kept = Promise.resolve(card)
      const vote_status = await isLiked?.catch(() => card?.vote_status)
      // the user has moved on to another card meanwhile
      if (known !== card) return
      await (card ? prefs.write(KEY, JSON.stringify({ ...card, vote_status })) : prefs.remove(KEY))
    },
  }
})
