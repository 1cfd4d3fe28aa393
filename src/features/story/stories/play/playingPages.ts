import type { PlayStore } from './playStore'

interface PlayingPage {
  readonly store: PlayStore
  /** Looks again at what the outbox holds. */
  readonly follow: () => void
}

/** Newest last. A notice can open the same save once more, over itself. */
const playing = new Set<PlayingPage>()

/** Answers whether no other page lies above this one with the same save. */
export function joinPlayingPages(me: PlayingPage): () => boolean {
  playing.add(me)
  me.store.page.onClose(() => {
    playing.delete(me)
    // words that were refused up here are given back by the page below
    for (const { follow } of playing) follow()
  })
  const saveOf = ({ store }: PlayingPage) => store.state.get().conversationId
  return () => [...playing].findLast((one) => saveOf(one) === saveOf(me)) === me
}
