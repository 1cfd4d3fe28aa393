/*
 * Opens a notice in a bottom sheet with its full text, its pictures and the ways on to a review or
 * a reported chat. The component only reports what was tapped; showSystemNotice holds the
 * navigation, because it has the sheet's `close` and knows whether the sheet is still open. Most
 * ways on close the sheet before they push a page, but a check result opens above it.
 */
import { type AppTarget, router } from '@/core/router'
import { showReviewStatusSheet } from '@/shared/contentReview'
import { Tappable } from '@/ui/buttons'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { noticeDetailTime } from './noticeTimes'
import { ReportedChatButton } from './ReportedChatButton'
import { NoPicture, NoticeMark } from './SystemNoticeCard'
import styles from './SystemNoticeDetailSheet.module.css'
import type { AgentReviewRef, SystemNotice } from './systemNotice'

interface SystemNoticeDetailSheetProps {
  notice: SystemNotice
  /** Closes the notice and opens a page. Does nothing if the user has already closed the notice. */
  onLeave: (...target: AppTarget) => void
  onReview: (review: AgentReviewRef) => void
}

function SystemNoticeDetailSheet({ notice, onLeave, onReview }: SystemNoticeDetailSheetProps) {
  const { kind, title, content, createTime, imageUrls, agentReview, reportedAgentId } = notice
  // Becomes the end of the button's label: "查看智能体" if the agent has passed, otherwise for example
  // "查看检查结果 / 申请人工复审" for a check. It is worked out even for notices without a review, hence the
  // `?.`, but only shown with one.
  const whatToSee = notice.hasPassed ? '智能体' : `${agentReview?.isCheck ? '检查' : '审核'}结果 / 申请人工复审`
  return (
    <AppBottomSheet testId="system-notice-detail">
      <header className={styles.header}>
        <NoticeMark kind={kind} />
        <div>
          <h2>{title}</h2>
          <time>{noticeDetailTime(createTime)}</time>
        </div>
      </header>
      <div className={styles.body}>
        {content && <p className={styles.content}>{content}</p>}
        {agentReview && (
          <button
            type="button"
            className={styles.wayOn}
            data-testid="system-notice-open-review"
            onClick={() => onReview(agentReview)}
          >
            查看{whatToSee}
          </button>
        )}
        {reportedAgentId && <ReportedChatButton agentId={reportedAgentId} onFound={onLeave} />}
        {imageUrls.map((url, place) => (
          <Tappable
            // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and may hold a picture twice
            key={place}
            className={styles.picture}
            label="查看图片"
            onTap={() => void openImageViewer(imageUrls, place)}
          >
            <CachedImageView
              src={url}
              height="auto"
              placeholder={<PictureRoom />}
              errorView={<PictureRoom />}
              eager={place === 0}
            />
          </Tappable>
        ))}
      </div>
    </AppBottomSheet>
  )
}

const PictureRoom = () => (
  <span className={styles.pictureRoom}>
    <NoPicture />
  </span>
)

/**
 * Resolves when the sheet has closed, not when it has opened, so callers that don't want to wait
 * must not await it.
 */
export async function showSystemNotice(notice: SystemNotice) {
  // Lives outside the sheet's render function, so every render and every callback that is still
  // pending sees the same value.
  let isOpen = true
  await showAppSheet(
    ({ close }) => {
      const leave = (...target: AppTarget) => {
        // Looking up a reported chat takes time, and the user may close the sheet meanwhile.
        // Without this check, the late answer would still push a page over whatever they are
        // looking at by then.
        if (!isOpen) return
        close()
        void router.push(...target)
      }
      // The order of the checks matters: a notice with `hasPassed` leads to the agent's own page
      // even if `isCheck` is set. Otherwise a review opens its page, and a check opens the status
      // sheet. Kind 2 has its own info and edit pages, so `isSimulated` picks the route in both
      // places.
      const showReview = ({ agentId, agentKind, isCheck }: AgentReviewRef) => {
        const isSimulated = agentKind === 2
        if (notice.hasPassed) return isSimulated ? leave('/dezIVFriendInfo', agentId) : leave('/modelInfo', agentId)
        if (!isCheck) return leave('/agentReview', { agentId, type: agentKind })
        // opens above the notice, which stays open
        void showReviewStatusSheet({
          agentId,
          kind: isSimulated ? 'SIM_QQ' : 'ORDINARY',
          onEdit: () => void (isSimulated ? router.push('/dezIVEdit', agentId) : router.push('/editAgent', agentId)),
        })
      }
      return <SystemNoticeDetailSheet notice={notice} onLeave={leave} onReview={showReview} />
    },
    { heightShare: 0.75 },
  )
  isOpen = false
}
