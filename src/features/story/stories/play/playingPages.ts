import type { PlayStore } from './playStore'

interface PlayingPage {
  readonly store: PlayStore
  /** Checks the outbox again. */
  readonly follow: () => void
}

/** The newest page is the last. A notification can open a save that is already open, on another page. */
const playing = new Set<PlayingPage>()

const saveOf = ({ store }: PlayingPage) => store.state.get().conversationId

export const isPlaying = (conversationId: string): boolean =>
  [...playing].some((page) => saveOf(page) === conversationId)

/** Returns a function that tells whether this is the newest page with its save. */
export function joinPlayingPages(me: PlayingPage): () => boolean {
  playing.add(me)
  me.store.page.onClose(() => {
    playing.delete(me)
    // the page below this one may now have to give back refused text
    for (const { follow } of playing) follow()
  })
  return () => [...playing].findLast((one) => saveOf(one) === saveOf(me)) === me
}
