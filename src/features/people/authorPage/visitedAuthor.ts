/*
 * Holds the data and actions that the sections of one author page share. Profile and posts start
 * loading on creation. Following and blocking change the service first and then reload the
 * profile, so its flags and counts catch up with the service.
 */
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { createPostList, fetchAuthorPosts } from '@/features/community/posts'
import { changeSurely } from '@/shared/outbox'
import { unblockUser } from '@/shared/people/api'
import { newlyBlocked } from '@/shared/people/blocked'
import { followChanges } from '@/shared/people/follow'
import { toggleFollow } from '@/shared/people/toggleFollow'
import { showSnack, tellFailure } from '@/ui/feedback'
import { blockUser, fetchAuthorAgents, fetchAuthorProfile } from './api'
import type { AuthorAgent } from './authorAgents'
import type { AuthorProfile } from './authorProfile'

const NEWEST_POSTS = 3

/** The data and actions of one open author page. */
export function createVisitedAuthor(page: Pick<Page, 'onClose'>, authorId: string) {
  const profile = asyncHolder<AuthorProfile>(() => fetchAuthorProfile(authorId))
  // Not started here, unlike the profile and posts. Agents are told apart by their ID.
  const agents = pagedHolder<AuthorAgent>({
    load: (place) => fetchAuthorAgents(authorId, place),
    keyOf: ({ agentId }) => agentId,
  })
  const posts = createPostList(page, {
    load: (place) => fetchAuthorPosts(authorId, place, NEWEST_POSTS),
    showsHidden: true,
  })
  const blocking = stateHolder(false)
  void profile.refresh()
  void posts.refresh()

  return {
    profile,
    agents,
    posts,
    /** True while the author is being blocked or unblocked. */
    blocking: blocking as Watchable<boolean>,

    async toggleFollow(isFollowing: boolean) {
      // Reload only if the follow or unfollow went through.
      if (await toggleFollow(authorId, isFollowing)) await profile.refresh()
    },

    async toggleBlock({ blockedByViewer }: Pick<AuthorProfile, 'blockedByViewer'>) {
      // One change at a time: the flag is set before the first await, so a double tap can't start
      // a second one.
      if (blocking.get()) return
      blocking.set(true)
      try {
        // The second function checks a fresh profile for success: the change has taken effect once
        // `blockedByViewer` differs from its earlier value.
        await changeSurely(
          () => (blockedByViewer ? unblockUser : blockUser)(authorId),
          async () => (await fetchAuthorProfile(authorId)).blockedByViewer !== blockedByViewer,
        )
        // Blocking ends the follow relation, so the shared follow state must not wait for the
        // reload.
        followChanges.mark(authorId, false)
        if (!blockedByViewer) newlyBlocked.set({ userId: authorId })
        showSnack(blockedByViewer ? '已解除拉黑' : '已拉黑该用户')
        await profile.refresh()
      } catch (error) {
        tellFailure(error, blockedByViewer ? '解除拉黑失败' : '拉黑失败')
      } finally {
        // Runs after success and failure alike; otherwise the menu button would stay a spinner.
        blocking.set(false)
      }
    },
  }
}

export type VisitedAuthor = ReturnType<typeof createVisitedAuthor>
