import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { useLongPress } from '@/ui/useLongPress'
import { resetOnBack } from './resetOnBack'

/**
 * The messages that the user has selected for sharing. While there are any, taps select more, and the back key clears
 * the selection instead of leaving the page.
 */
export function createSelection(page: Pick<Page, 'onBack'>) {
  const ids = stateHolder<ReadonlySet<string>>(new Set())
  resetOnBack(page, ids, ({ size }) => size > 0)
  return {
    ids,
    isOn: () => ids.get().size > 0,
    toggle(id: string) {
      const next = new Set(ids.get())
      if (!next.delete(id)) next.add(id)
      ids.set(next)
    },
    clear: ids.reset,
    /** Call this when messages have got new ids. Those without an id are no longer selected. */
    rename(nameOf: (id: string) => string | undefined) {
      ids.set(new Set([...ids.get()].map(nameOf).filter((id) => id !== undefined)))
    },
  }
}

export type Selection = ReturnType<typeof createSelection>

interface MessageTouch {
  selection: Selection
  /** Selects this message, or removes it from the selection. */
  choose: () => void
  onRest: () => void
  onTap?: () => void
}

/** The handlers of a message: a long press opens its menu. While messages are selected, any tap selects it. */
export function useMessageTouch({ selection, choose, onRest, onTap }: MessageTouch) {
  const press = useLongPress(() => (selection.isOn() ? choose() : onRest()))
  return { ...press, onClick: () => (selection.isOn() ? choose() : onTap?.()) }
}
