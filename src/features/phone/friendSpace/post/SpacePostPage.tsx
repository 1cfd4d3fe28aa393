/*
 * Shows one post with its comments and an input in the footer. openPost starts the loading and the
 * restoring of the draft, but the post itself arrives through spacePosts, which the page watches
 * by id. The load holder only tells whether loading is under way or has failed. Changes made
 * through spacePosts, such as an added comment, therefore appear without another load.
 */
import { useRef } from 'react'
import { ApiException } from '@/core/api'
import { asyncHolder, useHolder } from '@/core/holders'
import { type Page, router, type ScreenProps, usePage, usePageHolder } from '@/core/router'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { IconButton } from '@/ui/buttons'
import { showToast, tellFailure } from '@/ui/feedback'
import type { TextField } from '@/ui/form/TextInput'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { confirmAndDelete } from '../pieces/deletePost'
import space from '../pieces/space.module.css'
import { spaceComments } from '../spaceComments'
import type { SpaceComment } from '../spacePost'
import { spacePosts } from '../spacePosts'
import { CommentBar } from './CommentBar'
import { CommentList } from './CommentList'
import { PostBlock } from './PostBlock'

function openPost(page: Page, id: string) {
  const load = asyncHolder(async () => {
    // A blank id fails before any request and ends in the same error state as a failed load.
    if (!id.trim()) throw new ApiException('动态信息不完整')
    await spacePosts.loadOne(id)
  })
  /** If the post isn't known, the page itself shows the error. */
  async function refresh() {
    await load.refresh()
    // The failure is read from the state after the refresh. It is told only while the page is
    // alive, so a user who has left gets no toast about it.
    const { error } = load.state.get()
    if (error && page.alive && spacePosts.state.get().has(id)) tellFailure(error, '动态加载失败', showToast)
  }
  // Neither call is awaited, so the draft and the post load side by side.
  void spaceComments.open(id)
  void refresh()
  return { load, refresh }
}

/** One post with all its comments. If a list has already loaded it, it is shown at once. */
export default function SpacePostPage({ dynamicId }: ScreenProps<'/dezIVDynamicDetail'>) {
  const page = usePage()
  const input = useRef<TextField>(null)
  const { load, refresh } = usePageHolder((page) => openPost(page, dynamicId))
  const loading = useHolder(load.state, (state) => state.loading)
  // Takes the tap handler from the delete button, so the post can't be deleted while a comment to
  // it is on its way.
  const isCommenting = useHolder(spaceComments.sending, (ids) => ids.has(dynamicId))
  const post = useHolder(spacePosts.state, (posts) => posts.get(dynamicId))

  const remove = async () => {
    // Closes only if the post was really deleted. The result 'deleted' goes out with the close.
    if (await confirmAndDelete(dynamicId)) page.close('deleted')
  }
  const reply = ({ id, author }: SpaceComment) => {
    // Sets only the reply target, so text that was already typed stays in the draft.
    spaceComments.reply(dynamicId, { id, name: author.name })
    input.current?.focus()
  }
  // A known post stays on screen while it is refreshed or after a refresh fails. These views are
  // for a post that spacePosts doesn't have.
  if (!post)
    return (
      <PageFrame title="动态详情">
        {loading ? (
          <LoadingView />
        ) : (
          <LoadErrorView
            title="动态加载失败"
            message="动态可能已被删除，或当前网络不可用"
            onRetry={() => void load.refresh()}
          />
        )}
      </PageFrame>
    )
  return (
    <PageFrame
      title="动态详情"
      className={space.space}
      onRefresh={refresh}
      actions={
        post.isMine && (
          <IconButton
            icon="delete_outline"
            size={22}
            label="删除动态"
            onTap={isCommenting ? undefined : () => void remove()}
          />
        )
      }
      footer={<CommentBar postId={dynamicId} ref={input} />}
      testId="space-post-page"
    >
      <MicroChatAiDisclosureLine text="AI 好友的动态与评论由人工智能生成" margin="0 14px 8px" />
      <PostBlock post={post} onComment={() => input.current?.focus()} onOpenSpace={openSpace} />
      <CommentList post={post} onReply={reply} onOpenSpace={openSpace} />
    </PageFrame>
  )
}

/**
 * Can stand below the component because it is only read during rendering, when the module has been
 * evaluated.
 */
const openSpace = (agentId: string) => void router.push('/dezIVFriendSpace', agentId)
