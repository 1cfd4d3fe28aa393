import type { PlayStore } from './playStore'

interface PlayingPage {
  readonly store: PlayStore
  /** Looks again at what the outbox holds. */
  readonly follow: () => void
}

/** Newest last. A notice can open the same save once more, over itself. */
const playing = new Set<PlayingPage>()

const saveOf = ({ store }: PlayingPage) => store.state.get().conversationId

export const isPlaying = (conversationId: string): boolean =>
  [...playing].some((page) => saveOf(page) === conversationId)

/** Answers whether no other page lies above this one with the same save. */
export function joinPlayingPages(me: PlayingPage): () => boolean {
  playing.add(me)
  me.store.page.onClose(() => {
    playing.delete(me)
    // words that were refused up here are given back by the page below
    for (const { follow } of playing) follow()
  })
  return () => [...playing].findLast((one) => saveOf(one) === saveOf(me)) === me
}
