/*
 * Shows one announcement in a dialog and resolves to the user's answer. showAnnouncementDialog
 * passes the dialog's `close` down as `onClose`, so whatever the component hands to it becomes the
 * result of the promise. The tick box only changes local state, which counts once the picture or
 * the main button is pressed; the close icon answers false even if the box is ticked.
 */
import { useState } from 'react'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { CheckBox } from '@/ui/choices'
import { IconTile } from '@/ui/IconTile'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { showAppDialog } from '@/ui/sheets'
import { isJumpUsable, openJumpLink } from './jump'
import styles from './noticeDialogs.module.css'
import type { AppAnnouncement } from './noticeRecords'

type Shown = Pick<AppAnnouncement, 'title' | 'content' | 'imageUrl' | 'jump'>

interface AnnouncementDialogProps {
  announcement: Shown
  /** `isDone`: the user doesn't want to see this announcement again */
  onClose: (isDone: boolean) => void
}

function AnnouncementDialog({ announcement, onClose }: AnnouncementDialogProps) {
  const { title, content, imageUrl, jump } = announcement
  const [isDone, setDone] = useState(false)
  const leads = isJumpUsable(jump)
  // Shared by the picture and the main button. The dialog is closed before the link is opened.
  // openJumpLink returns without doing anything if the jump isn't usable, so the same handler also
  // serves the plain "我知道了" button.
  const proceed = () => {
    onClose(isDone)
    void openJumpLink(jump)
  }
  return (
    <section className={`${styles.card} ${styles.announcement}`} data-testid="announcement">
      <header className={styles.header}>
        <IconTile icon="campaign" size={42} />
        <div className={styles.heading}>
          <p>平台公告</p>
          <h2>{title}</h2>
        </div>
        <IconButton icon="close" label="稍后再看" size={20} onTap={() => onClose(false)} />
      </header>
      <div className={styles.body}>
        {imageUrl && (
          <button type="button" className={styles.poster} disabled={!leads} aria-label="查看活动" onClick={proceed}>
            <CachedImageView src={imageUrl} height="auto" placeholder={<span className={styles.posterRoom} />} eager />
          </button>
        )}
        <p className={styles.text}>{content}</p>
      </div>
      <div className={styles.done}>
        <CheckBox value={isDone} onChange={setDone}>
          不再展示此条公告
        </CheckBox>
      </div>
      <PrimaryButton label={leads ? '查看活动' : '我知道了'} onTap={proceed} />
    </section>
  )
}

/**
 * Shared by all calls. It is set before the first await, so a second call in the same tick already
 * sees it, and the `finally` below resets it even if the dialog fails.
 */
let isOpen = false

/**
 * Returns whether the user doesn't want to see this announcement again. Returns undefined if the dialog was dismissed,
 * or at once if another one is open.
 */
export async function showAnnouncementDialog(announcement: Shown): Promise<boolean | undefined> {
  if (isOpen) return undefined
  isOpen = true
  try {
    return await showAppDialog<boolean>(
      ({ close }) => <AnnouncementDialog announcement={announcement} onClose={close} />,
      { barrier: 0.62 },
    )
  } finally {
    isOpen = false
  }
}
