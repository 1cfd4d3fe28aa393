/*
 * Holds the state of one author's page and carries out the visitor's actions on it. The profile is
 * requested at once, while the agents come page by page, identified by modelId. Following and
 * blocking both go through the shared followChanges and then refresh the profile, so the page
 * shows what the service has stored.
 */
import { apiErrorTextOr } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { haptic } from '@/platform/phone'
import { followChanges } from '@/shared/people/follow'
import { unblockUser } from '@/shared/people/unblockUser'
import { showSnack } from '@/ui/feedback'
import { blockUser, fetchAuthorAgents, fetchAuthorProfile } from './api'
import type { AuthorAgent } from './authorAgents'
import type { AuthorProfile } from './authorProfile'

/** One opened page of an author: who it is, what they made, and what the visitor does about them. */
export function createAuthorPage(authorId: string) {
  const profile = asyncHolder<AuthorProfile>(() => fetchAuthorProfile(authorId))
  const agents = pagedHolder<AuthorAgent>({
    load: (page) => fetchAuthorAgents(authorId, page),
    keyOf: ({ modelId }) => modelId,
  })
  const blocking = stateHolder(false)
  void profile.refresh()

  return {
    profile,
    agents,
    /** A block is being made or lifted. */
    blocking: blocking as Watchable<boolean>,

    // Takes the state before the tap and requests the opposite. The profile is only loaded again
    // if setFollowing reports success.
    async toggleFollow(isFollowing: boolean) {
      haptic('selection')
      try {
        if (await followChanges.setFollowing(authorId, !isFollowing)) await profile.refresh()
      } catch {
        showSnack(isFollowing ? '取消关注失败，请稍后重试' : '关注失败，请稍后重试')
      }
    },

    async toggleBlock({ blockedByViewer }: Pick<AuthorProfile, 'blockedByViewer'>) {
      // A second tap during a request is dropped. The finally below frees the button after
      // failures too.
      if (blocking.get()) return
      blocking.set(true)
      try {
        await (blockedByViewer ? unblockUser : blockUser)(authorId)
        // Runs only after the request has succeeded, so a failed block leaves the follow state
        // alone.
        followChanges.markUnfollowed(authorId)
        showSnack(blockedByViewer ? '已解除拉黑' : '已拉黑该用户')
        await profile.refresh()
      } catch (error) {
        showSnack(apiErrorTextOr(error, blockedByViewer ? '解除拉黑失败' : '拉黑失败'))
      } finally {
        blocking.set(false)
      }
    },
  }
}

export type AuthorPageHolder = ReturnType<typeof createAuthorPage>
