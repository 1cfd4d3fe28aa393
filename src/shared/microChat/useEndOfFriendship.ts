import { asJsonObject } from '@/core/json'
import { usePageResult } from '@/core/router'

/** For pages that end with a friendship: it can be ended on pages that open from them. */
export function useEndOfFriendship(end: () => void) {
  const hear = (answer: unknown) => {
    if (asJsonObject(answer)?.friendDeleted === true) end()
  }
  usePageResult('/dezIVFriendInfo', hear)
  usePageResult('/dezIVFriendSetting', hear)
  usePageResult('/dezIVChat', hear)
}
