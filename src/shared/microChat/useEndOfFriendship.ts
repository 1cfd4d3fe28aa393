import { asJsonObject } from '@/core/json'
import { useAnswer } from '@/core/router'

/** For pages that end with a friendship: it can be ended on pages that open from them. */
export function useEndOfFriendship(end: () => void) {
  const hear = (answer: unknown) => {
    if (asJsonObject(answer)?.friendDeleted === true) end()
  }
  useAnswer('/dezIVFriendInfo', hear)
  useAnswer('/dezIVFriendSetting', hear)
  useAnswer('/dezIVChat', hear)
}
