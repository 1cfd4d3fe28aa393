import { userPrefs } from '@/core/userPrefs'
import { graphemes } from '@/ui/text/graphemes'
import { isOpeningLine } from '../records/storyMessage'
import type { StorySave } from '../records/storySave'
import type { PlayStore } from './playStore'

const seenKey = (conversationId: string) => `story_opening_seen_${conversationId}`

export const readOpeningSeen = (conversationId: string): Promise<boolean> =>
  userPrefs()
    .readBool(seenKey(conversationId))
    .then(
      (isSeen) => isSeen === true,
      () => false,
    )

export function markOpeningSeen(conversationId: string) {
  if (conversationId.trim()) userPrefs().write(seenKey(conversationId), true).catch(console.debug)
}

/** The opening is only played in a save without any turns. */
export const hasFreshOpening = ({ turnNo, messages }: StorySave): boolean =>
  turnNo === 0 && messages.length > 0 && messages.every(isOpeningLine)

/** The most steps in which a line is written. Long lines get several letters per step. */
const MOST_STEPS = 700
const SHORT_LINE = 180

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

/** Shows the first lines of a save letter by letter. */
export async function revealStoryOpening(
  store: PlayStore,
  { messages }: StorySave,
  isMine: () => boolean,
): Promise<void> {
  for (const line of messages) {
    const letters = graphemes(line.content)
    const step = Math.max(Math.ceil(letters.length / MOST_STEPS), 1)
    const tick = letters.length <= SHORT_LINE ? 20 : 14
    const show = (shown: number) => {
      const part = { ...line, content: letters.slice(0, shown).join(''), streaming: shown < letters.length }
      store.setMessages((now) => [...now.filter(({ id }) => id !== line.id), part])
    }
    for (let shown = 0; ; shown = Math.min(shown + step, letters.length)) {
      if (!isMine()) return
      show(shown)
      if (shown === letters.length) break
      await pause(tick)
    }
  }
}
