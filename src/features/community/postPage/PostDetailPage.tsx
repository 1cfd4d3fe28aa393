/*
 * Shows one post with its comments and the bar for writing a new one. The post and the comments
 * are loaded separately: `openPost` holds the record, `openCommentPage` the list and the writer.
 * Comment events refresh the post, so that the count in the heading keeps up, and a refresh of the
 * page reloads both. As long as there is no post, a skeleton or a message with a retry button
 * takes the place of the content.
 */
import { useMemo } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { type Page, type ScreenProps, usePageHolder } from '@/core/router'
import {
  CommentInputBar,
  type CommentScene,
  CommentSceneProvider,
  CommentThreads,
  openCommentPage,
  useCommentPage,
} from '@/shared/comments'
import { IconButton } from '@/ui/buttons'
import { showSnack } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { UnloadedView } from '@/ui/UnloadedView'
import { openPost } from './openedPost'
import { PostDetailHeader } from './PostDetailHeader'
import styles from './PostDetailPage.module.css'
import { PostDetailSkeleton } from './PostDetailSkeleton'

export default function PostDetailPage({ postId, initialCommentId }: ScreenProps<'/communityComment'>) {
  const opened = usePageHolder((page) => openPost(page, postId))
  // Needs `opened` to exist already, because its post is refreshed by the callbacks. Sending,
  // removing and finding the list outdated share one callback, since the record may be stale after
  // each of them.
  const makeComments = (page: Page) => {
    const onSent = () => void opened.post.refresh()
    const target = { type: 'article', id: postId, profileType: 'casual' }
    return openCommentPage(page, target, initialCommentId, { onSent, onRemoved: onSent, onOutdated: onSent })
  }
  const { list, writer, scroller, field, reply, highlightedId } = useCommentPage(makeComments, initialCommentId)
  const { value: post } = useLoaded(opened.post)
  // when the post has been deleted, its reader can still copy what they were writing
  const isWriting = useHolder(writer.state, ({ text }) => text !== '')
  // The memo keeps the same object until a dependency changes, so that the components reading the
  // scene don't render again for nothing. Of the post, only the author and `isSelf` are
  // dependencies: a refresh that changes just the counts leaves the scene alone. The fallbacks for
  // a missing post are never shown, as the provider is rendered only with a post.
  const scene = useMemo<CommentScene>(
    () => ({
      list,
      targetAuthorId: post?.authorId ?? '',
      targetName: '',
      targetAvatarUrl: '',
      isOwnTarget: post?.isSelf ?? false,
      closed: false,
      highlightedId,
      onReply: reply,
    }),
    [list, post?.authorId, post?.isSelf, highlightedId, reply],
  )
  return (
    <PageFrame
      title="帖子详情"
      actions={
        <IconButton icon="share" size={20} label="分享" onTap={() => showSnack('分享功能开发中', { seconds: 2 })} />
      }
      scrollRef={scroller}
      onRefresh={() => Promise.all([opened.post.refresh(), list.refresh()])}
      footer={(post || isWriting) && <CommentInputBar writer={writer} fieldRef={field} />}
      testId="post-detail"
    >
      {post ? (
        <CommentSceneProvider value={scene}>
          <PostDetailHeader opened={opened} post={post} />
          <h2 className={styles.heading}>
            评论 ({post.commentCount})
            <span>
              最热
              <Icon name="expand_more" size={14} />
            </span>
          </h2>
          <CommentThreads
            list={list}
            empty={<EmptyStateView icon="chat_bubble_outline" title="暂无评论，快来抢沙发" compact />}
          />
        </CommentSceneProvider>
      ) : (
        <UnloadedView holder={opened.post} waiting={<PostDetailSkeleton />} failedText="请稍后重试" retryLabel="重试" />
      )}
    </PageFrame>
  )
}
