import { asJsonObject } from '@/core/json'
import { usePageResult } from '@/core/router'

/** Calls `end` when the user has ended the friendship on a page that was opened from this one. */
export function useEndOfFriendship(end: () => void) {
  const hear = (answer: unknown) => {
    if (asJsonObject(answer)?.friendDeleted === true) end()
  }
  usePageResult('/dezIVFriendInfo', hear)
  usePageResult('/dezIVFriendSetting', hear)
  usePageResult('/dezIVChat', hear)
}
