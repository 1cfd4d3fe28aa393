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
  let known: JsonObject | undefined
  return {
    async read() {
      kept ??= read().catch(() => undefined)
      const mine = kept
      const card = await mine
      if (mine === kept) known = card
      return card
    },
    /** What was read or kept already: a page that draws it at once is never seen without it. */
    known: () => known,
    /** With its heart, which no list of the service tells: an empty one would invite a tap that takes the like away. */
    async keep(card: JsonObject | undefined, isLiked?: Promise<boolean>) {
      known = card
      kept = Promise.resolve(card)
      const vote_status = await isLiked?.catch(() => card?.vote_status)
      // the user has gone on to another one meanwhile
      if (known !== card) return
      await (card ? prefs.write(KEY, JSON.stringify({ ...card, vote_status })) : prefs.remove(KEY))
    },
  }
})
