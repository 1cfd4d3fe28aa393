import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { Spinner } from '@/ui/Spinner'
import { showAppDialog } from '@/ui/sheets'
import { isJumpUsable, openJumpLink } from './jump'
import styles from './noticeDialogs.module.css'
import type { UrgentNotice } from './noticeRecords'

type Shown = Pick<UrgentNotice, 'title' | 'content' | 'imageUrls' | 'jump'>

function SystemNoticeDialog({ notice, onClose }: { notice: Shown; onClose: () => void }) {
  const { title, content, imageUrls, jump } = notice
  const follow = () => {
    onClose()
    void openJumpLink(jump)
  }
  return (
    <section className={`${styles.card} ${styles.urgent}`} data-testid="system-notice">
      <span className={styles.urgentMark}>
        <Icon name="campaign" size={26} />
      </span>
      <p className={styles.urgentLabel}>重要系统通知</p>
      <h2 className={styles.urgentTitle}>{title}</h2>
      {(content || imageUrls.length > 0) && (
        <div className={styles.urgentBody}>
          {content && <p className={styles.text}>{content}</p>}
          {imageUrls.map((url, index) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and may hold a picture twice
              key={index}
              type="button"
              className={styles.picture}
              aria-label="查看图片"
              onClick={() => void openImageViewer(imageUrls, index)}
            >
              <CachedImageView
                src={url}
                placeholder={
                  <span className={styles.pictureState}>
                    <Spinner size={20} />
                  </span>
                }
                errorView={
                  <span className={styles.pictureState}>
                    <Icon name="broken_image" />
                  </span>
                }
              />
            </button>
          ))}
        </div>
      )}
      <div className={styles.urgentActions}>
        {isJumpUsable(jump) && <SecondaryButton label="查看活动" height={44} onTap={follow} />}
        <PrimaryButton label="确认已阅读" height={46} color="#c8506f" glow={false} onTap={onClose} />
      </div>
    </section>
  )
}

let isOpen = false

/**
 * Shows a notice that the user has to confirm. Returns true if they did, and undefined if the page below was closed
 * first. While a notice is open, further calls return undefined at once, so callers must show several notices one after
 * the other.
 */
export async function showSystemNoticeDialog(notice: Shown): Promise<true | undefined> {
  if (isOpen) return undefined
  isOpen = true
  try {
    return await showAppDialog<true>(
      ({ close }) => <SystemNoticeDialog notice={notice} onClose={() => close(true)} />,
      // the dialog appears by itself, so a tap that was meant for the page below must not confirm it
      { barrier: 0.68, dismissible: false, careful: true },
    )
  } finally {
    isOpen = false
  }
}
