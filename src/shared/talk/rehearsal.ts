import { type ReactNode, startTransition } from 'react'
import { createRoot } from 'react-dom/client'

/** A conversation with sample messages. */
export interface RehearsedTalk {
  readonly view: ReactNode
  /** The number of its rows. */
  readonly rows: number
  showRows(count: number): void
}

const nothing = () => {}

/**
 * Renders an invisible conversation while the app is idle, row by row, so that no frame is delayed. The first real one
 * then opens with compiled code and computed styles, which takes a slow phone over a tenth less time.
 */
export function createRehearsal(afterMs: number) {
  let stop = nothing
  let isPlanned = false
  let isOver = false

  function begin({ view, rows, showRows }: RehearsedTalk) {
    const room = document.createElement('div')
    room.inert = true
    // below the screen, because toasts move so that they don't cover an input
    room.style.cssText =
      'position:fixed;top:100%;width:100%;height:100%;contain:strict;container-type:size;visibility:hidden'
    document.body.append(room)
    const root = createRoot(room, { onUncaughtError: (error) => console.debug('预先绘制聊天失败:', error) })
    stop = () => {
      stop = nothing
      room.remove()
      // later, because the real one is being rendered at this moment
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
    /** Only the first call counts. */
    plan(prepare: () => RehearsedTalk) {
      // Safari doesn't have `requestIdleCallback`
      if (isPlanned || !('requestIdleCallback' in globalThis)) return
      isPlanned = true
      setTimeout(() => isOver || begin(prepare()), afterMs)
    },
    /** Call this when a real conversation opens. */
    end() {
      isOver = true
      stop()
    },
  }
}
