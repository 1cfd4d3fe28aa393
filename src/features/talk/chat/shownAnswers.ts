import { parseJson, readRawText, readSideList, readTextList } from '@/core/json'
import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'

/** Older ones are dropped, because they belong to messages far back. */
const MOST = 20

/**
 * Stores paid answers that were shown, so that users who open the chat again don't pay twice. Each belongs to a message
 * or a conversation, and is only shown together with it.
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
      /** Returns the newest answer that belongs here. */
      find: async (isAboutThis: (about: string) => boolean): Promise<readonly string[]> =>
        (await read()).findLast(({ about }) => isAboutThis(about))?.texts ?? [],

      /** Replaces earlier answers about the same message. */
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
