import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { useLongPress } from '@/ui/useLongPress'

/**
 * Messages that the user has chosen, to be shared together. While there are any, taps choose more, and back lets them
 * go instead of leaving the page.
 */
export function createSelection(page: Pick<Page, 'onBack'>) {
  const ids = stateHolder<ReadonlySet<string>>(new Set())
  let endGuard: (() => void) | undefined
  const letGo = () => {
    ids.reset()
    return false
  }
  ids.watch(({ size }) => {
    if (size > 0) endGuard ??= page.onBack(letGo)
    else {
      endGuard?.()
      endGuard = undefined
    }
  })
  return {
    ids,
    isOn: () => ids.get().size > 0,
    toggle(id: string) {
      const next = new Set(ids.get())
      if (!next.delete(id)) next.add(id)
      ids.set(next)
    },
    clear: ids.reset,
    /** After a reload: what each chosen message is called now. One without a name is chosen no more. */
    rename(nameOf: (id: string) => string | undefined) {
      ids.set(new Set([...ids.get()].map(nameOf).filter((id) => id !== undefined)))
    },
  }
}

export type Selection = ReturnType<typeof createSelection>

interface MessageTouch {
  selection: Selection
  /** Chooses this message, or no longer. */
  choose: () => void
  onRest: () => void
  onTap?: () => void
}

/** Handlers of a message: a finger that rests on it opens its menu, and while some are chosen any touch chooses it. */
export function useMessageTouch({ selection, choose, onRest, onTap }: MessageTouch) {
  const press = useLongPress(() => (selection.isOn() ? choose() : onRest()))
  return { ...press, onClick: () => (selection.isOn() ? choose() : onTap?.()) }
}
