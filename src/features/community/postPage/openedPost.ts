/*
 * Holds the record of an opened post and carries out the user's actions on it. Loading starts at
 * once, without waiting for a component to ask.
 */
import { isFailureTold } from '@/core/api'
import { countWithFlag } from '@/core/flagChanges'
import { asyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { confirmAndDeletePost, loadPost, type PostDetail, postLikes, updatePost } from '@/features/community/posts'
import { haptic } from '@/platform/phone'
import { followChanges } from '@/shared/people/follow'
import { toggleFollow } from '@/shared/people/toggleFollow'
import { showSnack } from '@/ui/feedback'

/** Likes and follows in a newly loaded post replace what the user has tapped before. */
export function openPost(page: Pick<Page, 'close'>, postId: string) {
  // Follows are kept by author, whose id is known only from the loaded record; likes are kept by
  // post. Hence the two nested calls around one request.
  const load = () =>
    followChanges.renewedBy(
      () => loadPost(postId),
      ({ authorId, following }) => [[authorId, following]],
    )
  const post = asyncHolder(() => postLikes.renewedBy(load, ({ liked }) => [[postId, liked]]))
  void post.ensure()
  return {
    post,

    async toggleLike({ likeCount, liked: recorded }: PostDetail, liked: boolean) {
      haptic('light')
      try {
        // `liked` is the flag on display and decides what is requested; `recorded` only goes with
        // the record's count.
        const isDone = await postLikes.change(postId, !liked)
        if (isDone) updatePost(postId, { likeCount: countWithFlag(likeCount, recorded, !liked) })
      } catch (error) {
        // Some failures have already been reported to the user, so they get no second message. The
        // refresh follows in either case.
        if (!isFailureTold(error)) showSnack('点赞失败，请重试')
        // the post may have been deleted, or the like may have been changed although the request failed
        void post.refresh()
      }
    },

    async toggleFollow({ authorId }: PostDetail, following: boolean) {
      // `following` is the state before the tap, so true means that the user has just unfollowed.
      if (await toggleFollow(authorId, following)) showSnack(following ? '已取消关注' : '已关注')
    },

    async remove() {
      if (await confirmAndDeletePost(postId, '删除后所有人都将看不到这条帖子和它下面的评论。')) page.close()
    },
  }
}

export type OpenedPost = ReturnType<typeof openPost>
