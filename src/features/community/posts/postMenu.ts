/*
 * Offers the actions on a post and carries out the chosen one. The menu gives the user's own posts
 * a visibility switch and deletion, and other posts a report. Visibility changes and deletions go
 * to the service first and reach the open lists through postLists only after they succeed, while a
 * failed one is told to the user and not thrown.
 */
import { session } from '@/core/session'
import { reportContent } from '@/shared/report/contentReport'
import { showSnack, tellFailure } from '@/ui/feedback'
import { confirmInDialog, type SheetAction, showActionSheet } from '@/ui/sheets'
import { deletePost, setPostVisibility } from './api'
import type { CommunityPost } from './post'
import { removePost, renewPost, updatePost } from './postLists'

type Choice = 'visibility' | 'delete' | 'report'

const REPORT_THANKS = '举报已提交，我们会尽快核查处理'

export const reportPost = ({ postId, authorName }: Pick<CommunityPost, 'postId' | 'authorName'>): Promise<boolean> =>
  reportContent({ kind: 'post', id: postId, subject: `${authorName} 的帖子`, thank: () => showSnack(REPORT_THANKS) })

/** Asks the user, deletes the post, and shows the result. Returns whether the post was deleted. */
export async function confirmAndDeletePost(postId: string, message: string): Promise<boolean> {
  const isConfirmed = await confirmInDialog({
    title: '删除这条帖子？',
    message,
    yes: '删除',
    destructive: true,
    yesTestId: 'post-delete-confirm',
  })
  // Only an explicit true leads to the deletion. Any other result of the dialog leaves the post
  // alone.
  if (isConfirmed !== true) return false
  try {
    await deletePost(postId)
  } catch (error) {
    tellFailure(error, '删除失败，请稍后重试')
    return false
  }
  removePost(postId)
  showSnack('已删除')
  return true
}

async function turnVisibility({ postId, private: isPrivate }: CommunityPost): Promise<void> {
  try {
    await setPostVisibility(postId, isPrivate ? 'PUBLIC' : 'PRIVATE')
  } catch (error) {
    tellFailure(error, '设置失败，请稍后重试')
    // The change may have taken effect although its answer failed, so the post is loaded again.
    // Nothing waits for this, and renewPost swallows its own failure.
    return void renewPost(postId)
  }
  // Hiding a post also takes it out of the lists that don't show hidden posts.
  updatePost(postId, { private: !isPrivate })
  showSnack(isPrivate ? '已设为公开' : '已隐藏，只有你在自己主页能看到')
}

export async function openPostMenu(post: CommunityPost): Promise<void> {
  const userId = await session.readUserId()
  const own: SheetAction<Choice>[] = [
    post.private
      ? { label: '设为公开', value: 'visibility', icon: 'public', testId: 'post-toggle-visibility' }
      : {
          label: '隐藏帖子（仅自己可见）',
          value: 'visibility',
          icon: 'visibility_off',
          testId: 'post-toggle-visibility',
        },
    { label: '删除帖子', value: 'delete', icon: 'delete_outline', destructive: true },
  ]
  // An empty user id must not match an empty author id.
  const isOwn = Boolean(userId) && userId === post.authorId
  const choice = await showActionSheet<Choice>({
    actions: isOwn ? own : [{ label: '举报帖子', value: 'report', icon: 'flag' }],
  })
  if (choice === 'visibility') await turnVisibility(post)
  else if (choice === 'delete') await confirmAndDeletePost(post.postId, '删除后其他人将看不到它，评论也会一起隐藏。')
  else if (choice === 'report') await reportPost(post)
}
