import type { StateHolder } from '@/core/holders'
import type { Page } from '@/core/router'

/** While the holder contains something to close, the back key resets the holder instead of leaving the page. */
export function resetOnBack<T>(page: Pick<Page, 'onBack'>, holder: StateHolder<T>, isOpen: (value: T) => boolean) {
  let endGuard: (() => void) | undefined
  const close = () => {
    holder.reset()
    return false
  }
  holder.watch((value) => {
    if (isOpen(value)) endGuard ??= page.onBack(close)
    else {
      endGuard?.()
      endGuard = undefined
    }
  })
}
