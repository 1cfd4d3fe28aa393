import { parseJson, readRawText, readSideList, readTextList } from '@/core/json'
import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'

/** Earlier ones are about messages that lie far back. */
const MOST = 20

/**
 * What was paid for and has been shown, on the device: whoever opens the chat once more finds it there, and doesn't pay
 * again. Each belongs to the message that it is about, and is gone from sight with it.
 */
export const keepShownAnswers = (kind: string) =>
  perUser(() => {
    const store = userPrefs()
    const key = `paid_answers_v1:${kind}`
    const read = async () =>
      readSideList(parseJson((await store.readText(key)) ?? '[]'), ({ about, texts }) => ({
        about: readRawText(about),
        texts: readTextList(texts),
      }))

    return {
      /** The newest that fits. */
      find: async (isAboutThis: (about: string) => boolean): Promise<readonly string[]> =>
        (await read()).findLast(({ about }) => isAboutThis(about))?.texts ?? [],

      /** In place of earlier ones about the same. */
      async keep(about: string, texts: readonly string[]): Promise<void> {
        const others = (await read()).filter((known) => known.about !== about)
        await store.write(key, JSON.stringify([...others, { about, texts }].slice(-MOST)))
      },

      async drop(about: string): Promise<void> {
        const others = (await read()).filter((known) => known.about !== about)
        await store.write(key, JSON.stringify(others))
      },
    }
  })
