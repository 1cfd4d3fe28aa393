import { type ReactNode, startTransition } from 'react'
import { createRoot } from 'react-dom/client'

/** A talk like any other, with words that nobody has said. */
export interface RehearsedTalk {
  readonly view: ReactNode
  /** As many as it has in the end. */
  readonly rows: number
  showRows(count: number): void
}

const nothing = () => {}

/**
 * Draws a talk that nobody sees, in quiet moments and row by row, so that no frame waits: the first one that opens finds
 * code and styles warm, which saves a slow phone more than a tenth of its time.
 */
export function createRehearsal(afterMs: number) {
  let stop = nothing
  let isPlanned = false
  let isOver = false

  function begin({ view, rows, showRows }: RehearsedTalk) {
    const room = document.createElement('div')
    room.inert = true
    // below the screen, or messages of the app would make way for its input
    room.style.cssText =
      'position:fixed;top:100%;width:100%;height:100%;contain:strict;container-type:size;visibility:hidden'
    document.body.append(room)
    const root = createRoot(room, { onUncaughtError: (error) => console.debug('预先绘制聊天失败:', error) })
    stop = () => {
      stop = nothing
      room.remove()
      // whoever opens the real one is in the middle of drawing it
      setTimeout(() => root.unmount())
    }
    const goOn = (count: number) => {
      if (isOver) return
      if (count > rows) return stop()
      startTransition(() => showRows(count))
      setTimeout(() => requestIdleCallback(() => goOn(count + 1)), 50)
    }
    requestIdleCallback(() => {
      if (isOver) return
      startTransition(() => root.render(view))
      goOn(0)
    })
  }

  return {
    /** Only the first time: the code of talks may be asked for twice. */
    plan(prepare: () => RehearsedTalk) {
      // Safari has no quiet moments
      if (isPlanned || !('requestIdleCallback' in globalThis)) return
      isPlanned = true
      setTimeout(() => isOver || begin(prepare()), afterMs)
    },
    /** The real one opens. */
    end() {
      isOver = true
      stop()
    },
  }
}
