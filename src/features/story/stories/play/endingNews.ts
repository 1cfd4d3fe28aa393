import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'
import { isGameSave, type PlayStore } from './playStore'

/** The last ending that the user knows in each save, or an empty text for stories that haven't ended. */
const knownEndings = perUser(() => {
  const prefs = userPrefs()
  const known = new Map<string, string | undefined>()
  const keyOf = (conversationId: string) => `story_ending_known_${conversationId}`
  const keep = (conversationId: string) =>
    void prefs.write(keyOf(conversationId), known.get(conversationId) ?? '').catch(console.debug)
  return {
    /** Call this when the user has seen a new ending. If the app is closed before, the ending is shown again. */
    keep,
    /** Whether the ending has changed. Always false for saves that were never open on this device. */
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
 * Shows the ending of a story once. It may arrive with a scene, or when the save is loaded after a lost answer, or when
 * the user opens the story again after closing the page or the app.
 */
export function createEndingNews({ page, state, stage }: PlayStore, playAgain: () => Promise<void>) {
  async function tellEnding(): Promise<void> {
    const { save, conversationId, progress } = state.get()
    // the user would not understand it above another page, so it waits until this one is visible again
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
