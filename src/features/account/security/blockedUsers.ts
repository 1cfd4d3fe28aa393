/*
 * Extends a paged list of blocked users with `unblock`, which asks first, sends the request and
 * then removes the person from the loaded items. The ids in `unblocking` mark running requests and
 * keep a person from being unblocked twice at once.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { haptic } from '@/platform/phone'
import { unblockUser } from '@/shared/people/api'
import { showSnack, tellFailure } from '@/ui/feedback'
import { fetchBlockedUsers } from './api'
import type { BlockedUser } from './blockedUser'

/** `confirm` asks the user before somebody is unblocked. */
export function createBlockedUserList(confirm: (user: BlockedUser) => Promise<boolean | undefined>) {
  const list = pagedHolder({ load: fetchBlockedUsers, keyOf: ({ userId }) => userId })
  const unblocking = stateHolder<ReadonlySet<string>>(new Set())

  return {
    ...list,
    /** Ids of the people who are being unblocked. */
    unblocking: unblocking as Watchable<ReadonlySet<string>>,

    async unblock(user: BlockedUser) {
      const { userId, userName } = user
      // The ids are checked after the confirmation, since two dialogs can be open for the same
      // person and both be confirmed.
      if ((await confirm(user)) !== true || unblocking.get().has(userId)) return
      haptic('light')
      unblocking.set((ids) => new Set(ids).add(userId))
      try {
        await unblockUser(userId)
        showSnack(`已解除对“${userName}”的拉黑`)
        await list.edit((users) => users.filter((other) => other.userId !== userId))
        // Later pages may still hold people when the last loaded one is gone.
        if (list.state.get().items.length === 0) await list.refresh()
      } catch (error) {
        tellFailure(error, '解除拉黑失败')
      } finally {
        // Starts from the current ids, so other running requests keep theirs.
        unblocking.set((ids) => new Set([...ids].filter((id) => id !== userId)))
      }
    },
  }
}
