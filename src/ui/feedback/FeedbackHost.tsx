import { useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { Banner } from './Banner'
import styles from './FeedbackHost.module.css'
import { GameNoticeView, SnackView, ToastView } from './messages'
import { bannerSlot, gameNoticeSlot, snackSlot, toastSlot } from './slots'
import { followTaps } from './standClear'

/** All messages that appear above the pages without blocking them. The app's root renders it once. */
export function FeedbackHost() {
  const toast = useHolder(toastSlot)
  const snack = useHolder(snackSlot)
  const notice = useHolder(gameNoticeSlot)
  const banner = useHolder(bannerSlot)
  useEffect(followTaps, [])
  return (
    <div className={styles.host}>
      {/* screen readers only notice changes of a live region that already exists */}
      <div role="status" aria-live="polite">
        {toast && <ToastView key={`t${toast.id}`} toast={toast} />}
        {snack && <SnackView key={`s${snack.id}`} snack={snack} />}
        {notice && <GameNoticeView key={`n${notice.id}`} notice={notice} />}
      </div>
      {banner && <Banner key={banner.id} banner={banner} />}
    </div>
  )
}
