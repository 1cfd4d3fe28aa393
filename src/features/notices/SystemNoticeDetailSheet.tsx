/*
 * Shows one system notice in a bottom sheet. `showSystemNotice` opens the sheet and hands its
 * `close` to the component as `onClose`. Below the header come the text, a button to the review
 * result and the pictures, as far as the notice has them. The review button closes the sheet and
 * moves to another page, while a tapped picture opens the viewer with the whole list of pictures,
 * starting at the tapped one.
 */
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { noticeDetailTime } from './noticeTimes'
import { NoPicture, NoticeMark } from './SystemNoticeCard'
import styles from './SystemNoticeDetailSheet.module.css'
import type { SystemNotice } from './systemNotices'

function SystemNoticeDetailSheet({ notice, onClose }: { notice: SystemNotice; onClose: () => void }) {
  const { kind, title, content, createTime, imageUrls, agentReview } = notice
  const openReviewResult = () => {
    // Closing comes first, so that the sheet doesn't stay open over the page that follows.
    onClose()
    // The button is only drawn when `agentReview` is set, so both values are there. A notice of
    // type "agent_review:2:10001" gives the agentId "10001" and the type 2.
    void router.push('/agentReview', { agentId: agentReview?.agentId, type: agentReview?.agentKind })
  }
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
          <Tappable className={styles.review} testId="system-notice-open-review" onTap={openReviewResult}>
            {agentReview.isCheck ? '查看检查结果 / 申请人工复审' : '查看审核结果 / 申请人工复审'}
          </Tappable>
        )}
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

/**
 * Stands in while a picture loads and also when it fails, so a failed picture looks the same as
 * one still to come.
 */
const PictureRoom = () => (
  <span className={styles.pictureRoom}>
    <NoPicture />
  </span>
)

/** Shows a whole notice, and the way on from it. */
export const showSystemNotice = (notice: SystemNotice) =>
  showAppSheet(({ close }) => <SystemNoticeDetailSheet notice={notice} onClose={close} />, { heightShare: 0.75 })
