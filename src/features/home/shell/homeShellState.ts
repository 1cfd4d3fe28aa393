import type { NoticeCounts } from '@/features/notices/systemNotices'

export function hasUnreadMessages({ system, comments, likes, follows, chatUnread }: NoticeCounts): boolean {
  return [system, comments, likes, follows, ...chatUnread.values()].some((count) => count > 0)
}

const SECOND_PRESS_WITHIN = 2_000

interface ExitHintTools {
  show(): void
  hide(): void
  leave(): void
  now(): number
}

/** The first press of the back key only says that a second one leaves the app. */
export function createExitHint({ show, hide, leave, now }: ExitHintTools) {
  let armedUntil = Number.NEGATIVE_INFINITY
  return {
    press() {
      hide()
      if (now() < armedUntil) {
        armedUntil = Number.NEGATIVE_INFINITY
        leave()
      } else {
        armedUntil = now() + SECOND_PRESS_WITHIN
        show()
      }
    },
  }
}
