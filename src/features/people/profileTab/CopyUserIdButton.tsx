/*
 * Copies the trimmed user ID to the clipboard and shows a check mark for a moment afterwards. A
 * counter of successful copies drives both the icon and the timer: a copy raises it, and the
 * effect sets it back to 0.
 */
import { useEffect, useState } from 'react'
import { copyText } from '@/platform/clipboard'
import { haptic } from '@/platform/phone'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import styles from './CopyUserIdButton.module.css'

const SHOWN_AS_COPIED_MS = 1400

export function CopyUserIdButton({ userId }: { userId: string }) {
  /** 0 if the icon is back to normal. Each further copy restarts the timer. */
  const [copies, setCopies] = useState(0)
  useEffect(() => {
    if (copies === 0) return
    const timer = setTimeout(() => setCopies(0), SHOWN_AS_COPIED_MS)
    // Also runs on unmount, so no timer outlives the button.
    return () => clearTimeout(timer)
  }, [copies])

  const copy = async () => {
    const id = userId.trim()
    if (!id) return showToast('用户 ID 暂不可用')
    // A failed copy leaves the counter alone, so the check mark doesn't appear.
    if (!(await copyText(id))) return showToast('复制失败，请重试')
    haptic('selection')
    setCopies((count) => count + 1)
    showToast('用户 ID 已复制')
  }
  // The name is also the icon's key, so React mounts a new icon when it changes.
  const name = copies > 0 ? 'check' : 'content_copy'
  return (
    <button
      type="button"
      className={styles.copy}
      aria-label="复制用户 ID"
      title="复制用户 ID"
      data-copied={copies > 0 ? '' : undefined}
      data-testid="copy-user-id-button"
      onClick={() => void copy()}
    >
      <Icon key={name} name={name} size={14} className={styles.icon} />
    </button>
  )
}
