import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'
import { isGameSave, type PlayStore } from './playStore'

/** The ending that the user last knew of, for each save; an empty text for a story that goes on. */
const knownEndings = perUser(() => {
  const prefs = userPrefs()
  const known = new Map<string, string | undefined>()
  return {
    /** Whether it is another one than before. A save that was never open here brings no news. */
    async learn(conversationId: string, ending: string): Promise<boolean> {
      const key = `story_ending_known_${conversationId}`
      if (!known.has(key)) {
        const kept = await prefs.readText(key).catch(console.debug)
        if (!known.has(key)) known.set(key, kept ?? undefined)
      }
      const last = known.get(key)
      if (last === ending) return false
      known.set(key, ending)
      prefs.write(key, ending).catch(console.debug)
      return last !== undefined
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
    const isNews = await knownEndings.learn(conversationId, ending ? `${ending.title}\n${ending.summary}` : '')
    if (!isNews || !ending) return
    if (!isGameSave(save)) return stage.showEnding(ending, endingRank)
    if (await stage.showSettlement(ending, game, endingRank)) await playAgain()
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
