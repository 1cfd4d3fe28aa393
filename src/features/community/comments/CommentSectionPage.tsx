/*
 * Puts together the comment page of one target. The section holds the summary, settings,
 * permission and red packet, while the opened comment page supplies the list and the writer; the
 * two are joined when the page is made, so each can report to the other. From their state the
 * component works out whether comments are closed, who manages them and who may write, and these
 * answers choose the header menu, the body and the footer.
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
import { CommentsClosedNotice } from '@/shared/comments/CommentsClosed'
import { CommentsSkeleton } from '@/shared/comments/CommentsSkeleton'
import type { ReplyTarget } from '@/shared/comments/comment'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { showToast } from '@/ui/feedback'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { UnloadedView } from '@/ui/UnloadedView'
import styles from './CommentSectionPage.module.css'
import { CommentTargetHeader } from './CommentTargetHeader'
import { areCommentsClosed, createCommentSection } from './commentSection'
import { canWriteComment, permissionDeniedText } from './commentSettings'
import { RedPacketArea } from './RedPacketArea'
import { ClosedForAuthor, CommentAreaMenu, CommentPermissionRow, PermissionDeniedBar } from './SectionControls'

/** The comments of an agent, of a character of the simulated phone, or of a story. */
export default function CommentSectionPage(props: ScreenProps<'/agentComment'>) {
  const { targetId, targetType, profileType, sharedMessages, shareBackgroundUrl, initialCommentId } = props
  // Has to come before makeComments, whose callbacks and attend call use this section.
  const section = usePageHolder((page) => createCommentSection(page, { type: targetType, id: targetId, profileType }))
  // Links both directions: the comment page tells the section when it meets closed comments, a
  // refusal or outdated data, and attend hands the section the list and writer it works with.
  const makeComments = (page: Page) => {
    const opened = openCommentPage(page, { type: targetType, id: targetId, profileType }, initialCommentId, {
      shared: sharedMessages,
      shareBackgroundUrl,
      onClosed: section.noteClosed,
      onRefused: section.noteRefused,
      onOutdated: () => void section.summary.refresh(),
    })
    section.attend(opened.list, opened.writer)
    return opened
  }
  const { list, writer, scroller, field, reply, highlightedId } = useCommentPage(makeComments, initialCommentId)
  const { value: summary } = useLoaded(section.summary)
  const state = useHolder(section.state)
  // Without controls the page never counts as closed, whatever the state says.
  const closed = section.hasControls && areCommentsClosed(state, summary)
  // The settings decide as soon as they hold canManage, even when it is false. Comparing ids is
  // only the fallback until then, and an empty userId matches nobody.
  const isManager = state.settings?.canManage ?? (state.userId !== '' && state.userId === summary?.authorId)
  const mayWrite = canWriteComment(state.permission)

  // The scene is a context value, so it is kept while its inputs stay the same. A change of the
  // red packet alone, for example, makes no new scene for the comments that read it.
  const scene = useMemo<CommentScene>(
    () => ({
      list,
      targetAuthorId: summary?.authorId ?? '',
      targetName: summary?.name ?? '',
      targetAvatarUrl: summary?.avatarUrl ?? '',
      isOwnTarget: false,
      closed,
      highlightedId,
      // The permission is read from the section at the moment of the tap, so the toast explains
      // the current one.
      onReply: (to: ReplyTarget) =>
        mayWrite ? reply(to) : showToast(permissionDeniedText(section.state.get().permission)),
    }),
    [list, summary, closed, highlightedId, reply, mayWrite, section],
  )

  // There is no footer before the summary is there or while comments are closed, not even for the
  // manager. Otherwise a user who may not write sees the reason where the input would be.
  const footer =
    !summary || closed ? undefined : mayWrite ? (
      <CommentInputBar writer={writer} fieldRef={field} />
    ) : (
      <PermissionDeniedBar section={section} />
    )
  // Stricter than isManager: the menu waits for settings that say true, so an author recognised
  // only by id doesn't get it yet.
  const showsMenu = section.hasControls && state.settings?.canManage === true
  // Closed comments have two faces. A visitor sees only the notice, and pulling to refresh loads
  // just the settings, which is enough to learn of a reopening. A manager sees the reopen banner
  // with the threads still below it, and refreshes the whole section. The permission row and red
  // packet appear only while comments are open and the section has controls.
  return (
    <PageFrame
      title="评论区"
      actions={showsMenu && <CommentAreaMenu section={section} closed={closed} />}
      scrollRef={scroller}
      onRefresh={closed && !isManager ? section.loadSettings : section.refresh}
      footer={footer}
      testId="comment-section"
    >
      {!summary ? (
        <UnloadedView
          holder={section.summary}
          waiting={<CommentSectionSkeleton />}
          failedText="请稍后重试"
          retryLabel="重试"
        />
      ) : (
        <CommentSceneProvider value={scene}>
          <CommentTargetHeader summary={summary} type={targetType} />
          {closed && !isManager ? (
            <CommentsClosedNotice testId="agent-comments-closed-state" />
          ) : (
            <>
              {closed ? (
                <ClosedForAuthor section={section} />
              ) : (
                section.hasControls && (
                  <>
                    <CommentPermissionRow section={section} />
                    <RedPacketArea section={section} summary={summary} />
                  </>
                )
              )}
              <div className={styles.gap} />
              <CommentThreads
                list={list}
                heading={(count) => <h2 className={styles.heading}>全部评论 ({count})</h2>}
                empty={
                  <EmptyStateView
                    icon="chat_bubble_outline"
                    title="还没有评论"
                    message={closed ? '评论区关闭期间，大家都不能发表评论' : '快来抢沙发吧 ✨'}
                    compact
                  />
                }
              />
            </>
          )}
        </CommentSceneProvider>
      )}
    </PageFrame>
  )
}

/**
 * Stands in for the target header and the comments until the summary arrives.
 */
const CommentSectionSkeleton = () => (
  <>
    <div className={styles.target}>
      <SkeletonBox height={90} cornerRadius={14} />
    </div>
    <CommentsSkeleton />
  </>
)
