/*
 * Holds the user's titles and lets one change to them run at a time. Both wearing and taking off
 * go through `change`, which sends the request, loads the titles again, shows a toast and
 * refreshes the profile without waiting for it.
 */
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { changeSurely } from '@/shared/outbox'
import { userProfile } from '@/shared/people/userProfile'
import { showToast, tellFailure } from '@/ui/feedback'
import { equipTitle, fetchMyTitles, unequipTitle } from './api'
import type { MyTitles, TitleAward } from './titleAward'

/**
 * Shares the busy holder with award ids, so it has to differ from them.
 */
export const TAKING_OFF = '_unequip'

/** The user's titles. Only one can be worn at a time. */
export function createTitleCentre() {
  const titles = asyncHolder<MyTitles>(fetchMyTitles)
  /** The id of the title that is being put on, or `TAKING_OFF`. */
  const busy = stateHolder<string | undefined>(undefined)
  void titles.refresh()

  async function change(key: string, send: () => Promise<void>, done: string, isDone: (now: MyTitles) => boolean) {
    // No await lies between this check and setting busy, so of several calls made in a row only
    // the first goes on; the others end silently.
    if (busy.get() !== undefined) return
    haptic('selection')
    busy.set(key)
    try {
      // The second function fetches the titles afresh and tells whether the change is in them,
      // which can settle the matter when the answer to `send` is lost.
      await changeSurely(send, async () => isDone(await fetchMyTitles()))
      await titles.refresh()
      showToast(done)
      void userProfile.refresh()
    } catch (error) {
      tellFailure(error, '操作失败，请稍后重试', showToast)
    } finally {
      // Also runs after a failure; a key left here would block each later change.
      busy.set(undefined)
    }
  }

  return {
    titles,
    busy: busy as Watchable<string | undefined>,
    async wear({ active, awardId, name }: Pick<TitleAward, 'active' | 'awardId' | 'name'>) {
      if (active && awardId)
        await change(
          awardId,
          () => equipTitle(awardId),
          `已佩戴「${name}」`,
          (now) => now.titles.some((one) => one.awardId === awardId && one.equipped),
        )
    },
    takeOff: () => change(TAKING_OFF, unequipTitle, '已取消佩戴', ({ worn }) => !worn),
  }
}

export type TitleCentre = ReturnType<typeof createTitleCentre>
