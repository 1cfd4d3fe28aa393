import { type KeptWork, keepWork } from '@/shared/keptWork'
import type { PlayStore } from './playStore'

interface OpenLine {
  readonly conversationId: string
  readonly kept: KeptWork
  close(): void
}

/** Keeps unsent text on the device, separately for each save. */
export function createTypedLine(store: PlayStore) {
  const { page, input } = store
  let open: OpenLine | undefined

  function openLine(conversationId: string): OpenLine {
    const closers: (() => void)[] = []
    let isClosed = false
    const onClose = (closer: () => void) => {
      if (isClosed) closer()
      else closers.push(closer)
      return () => {}
    }
    const kept = keepWork(
      { onClose },
      { name: () => `story ${conversationId}`, state: input, write: () => input.get() || undefined },
    )
    return {
      conversationId,
      kept,
      close() {
        isClosed = true
        for (const closer of closers) closer()
      },
    }
  }

  page.onClose(() => open?.close())

  return {
    /**
     * Call this when another save is opened. Its unsent text replaces that of the old one. A new branch takes the text
     * along, because many users branch off before they send something risky.
     */
    moveTo(conversationId: string, isNewBranch = false) {
      if (open?.conversationId === conversationId) return
      open?.close()
      if (open && !isNewBranch) input.set('')
      const mine = openLine(conversationId)
      open = mine
      void mine.kept.start().then((text = '') => {
        if (open === mine && page.alive) store.returnText(text)
      })
    },
    /** Call this after sending, so that the sent text isn't restored as a draft. */
    update: () => open?.kept.update(),
  }
}
