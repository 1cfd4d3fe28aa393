import { type KeptWork, keepWork } from '@/shared/keptWork'
import type { PlayStore } from './playStore'

interface OpenLine {
  readonly conversationId: string
  readonly kept: KeptWork
  close(): void
}

/** What is typed and not sent is kept on the device, for the save in which it was typed. */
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
    /** Another save comes onto the page: its own line takes the place of the old one's. */
    moveTo(conversationId: string) {
      if (open?.conversationId === conversationId) return
      open?.close()
      if (open) input.set('')
      const mine = openLine(conversationId)
      open = mine
      void mine.kept.start().then((text = '') => {
        if (open === mine && page.alive) store.returnText(text)
      })
    },
    /** What has just left must not come back as a draft. */
    update: () => open?.kept.update(),
  }
}
