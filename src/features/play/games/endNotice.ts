import type { Page } from '@/core/router'
import { stack } from '@/core/router/router'

interface EndNotice {
  /** Call this after everything that may have ended the game. */
  consider(): void
  /** Call this if the user opens the result, because it would otherwise open a second time by itself. */
  skip(): void
}

/**
 * Shows the end of a game once, and only while no other page covers it. `isTime` returns whether the game is over and
 * everything else has been shown.
 */
export function createEndNotice(
  page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>,
  { isTime, tell, delay = 450 }: { isTime(): boolean; tell(): void; delay?: number },
): EndNotice {
  let isTold = false
  const mayTell = () => !isTold && page.alive && page.isCurrent() && isTime()
  function consider() {
    if (!mayTell()) return
    setTimeout(() => {
      if (!mayTell()) return
      isTold = true
      tell()
    }, delay)
  }
  page.onClose(stack.pages.watch(consider))
  return {
    consider,
    skip() {
      isTold = true
    },
  }
}
