import type { Page } from '@/core/router'
import { stack } from '@/core/router/router'

interface EndNotice {
  /** After whatever may have ended the game. */
  consider(): void
  /** The user has asked for it before it came by itself: it would open once more over their sheet. */
  skip(): void
}

/** Tells how a game ended: once, and only when no other page lies over it. `isTime` says whether all else is done. */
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
