import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'
import { isGameSave, type PlayStore } from './playStore'

/** The ending that the user last knew of, for each save; an empty text for a story that goes on. */
const knownEndings = perUser(() => {
  const prefs = userPrefs()
  const known = new Map<string, string | undefined>()
  const keyOf = (conversationId: string) => `story_ending_known_${conversationId}`
  const keep = (conversationId: string) =>
    void prefs.write(keyOf(conversationId), known.get(conversationId) ?? '').catch(console.debug)
  return {
    /** For an ending that was news, once it has been seen: the app may be closed before that. */
    keep,
    /** Whether it is another one than before. A save that was never open here brings no news. */
    async isNews(conversationId: string, ending: string): Promise<boolean> {
      if (!known.has(conversationId)) {
        const kept = await prefs.readText(keyOf(conversationId)).catch(() => undefined)
        if (!known.has(conversationId)) known.set(conversationId, kept)
      }
      const last = known.get(conversationId)
      if (last === ending) return false
      known.set(conversationId, ending)
      const isNews = last !== undefined && ending !== ''
      if (!isNews) keep(conversationId)
      return isNews
    },
  }
})

/**
 * Shows how the story has ended, once, whatever brought the ending: a scene, a look after a lost answer, or the next
 * opening, where the page or the app was closed before it came.
 */
export function createEndingNews({ page, state, stage }: PlayStore, playAgain: () => Promise<void>) {
  async function tellEnding(): Promise<void> {
    const { save, conversationId, progress } = state.get()
    // over another page it would mean nothing: it waits until this one is back
    if (!save || !page.isCurrent()) return
    const { ending, endingRank = save.state.endingRank, game } = progress
    const isNews = await knownEndings.isNews(conversationId, ending ? `${ending.title}\n${ending.summary}` : '')
    if (!isNews || !ending) return
    const isAgain = isGameSave(save)
      ? await stage.showSettlement(ending, game, endingRank)
      : await stage.showEnding(ending, endingRank)
    knownEndings.keep(conversationId)
    if (isAgain) await playAgain()
  }
  let { save: lastSave, progress: last } = state.get()
  page.onClose(
    state.watch(({ save, progress }) => {
      if (save === lastSave && progress.ending === last.ending) return
      lastSave = save
      last = progress
      void tellEnding()
    }),
  )
  return tellEnding
}
