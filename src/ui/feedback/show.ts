import type { IconName } from '../Icon'
import { bannerAccentColor } from './bannerAccent'
import { bannerSlot, gameNoticeSlot, type NoticeKind, snackSlot, toastSlot } from './slots'

/** A few words that leave by themselves. `color` is the ground under them. */
export function showToast(
  text: string,
  options: { place?: 'bottom' | 'centre'; long?: boolean; color?: string } = {},
): void {
  const { place = 'bottom', long = false, color } = options
  if (text.trim()) toastSlot.show({ text, place, seconds: long ? 3.5 : 2, color })
}

/** A message in a bar near the bottom edge: what came of an action, with a second step if there is one. */
export function showSnack(
  text: string,
  options: {
    seconds?: number
    error?: boolean
    /** in front of the words */
    icon?: IconName
    /** the ground under white words */
    color?: string
    action?: { label: string; onTap: () => void }
    centred?: boolean
    testId?: string
  } = {},
): void {
  const { seconds = 4, error = false } = options
  if (text.trim()) snackSlot.show({ ...options, text, seconds, error })
}

export const hideSnack = () => snackSlot.clear()

/** One line over a game or chat, for three seconds; the page below stays usable. */
export const showGameNotice = (text: string, kind: NoticeKind = 'info') => gameNoticeSlot.show({ text, kind })

/** A notice with a title that slides down over every page and stays for four seconds. */
export function showInAppBanner(banner: {
  title: string
  message?: string
  icon?: IconName
  /** shown in place of the icon */
  imageUrl?: string
  color?: string
  onTap?: () => void
}): void {
  const { title, message = '', icon = 'notifications_active', imageUrl, color, onTap } = banner
  const accent = bannerAccentColor(icon, color)
  bannerSlot.show({ kind: 'notice', title, message, icon, imageUrl: imageUrl?.trim(), accent, onTap })
}

/**
 * Announces a new micro-chat message the way a phone does. Answers false when another banner took its place before its
 * time was over, or before the user had dealt with it.
 */
export function showMicroChatBanner(banner: {
  title: string
  message: string
  avatarUrl?: string
  onTap?: () => void
}): Promise<boolean> {
  bannerSlot.show({ ...banner, kind: 'microChat', avatarUrl: banner.avatarUrl?.trim() })
  const own = bannerSlot.get()
  return new Promise((resolve) => {
    const stop = bannerSlot.watch((shown) => {
      if (shown === own) return
      stop()
      resolve(shown === undefined)
    })
  })
}

/** Takes away whichever banner is shown. */
export const hideBanner = () => bannerSlot.clear()

/** For a back guard: while something is being sent it stays, and says why. */
export function staysForSending(isSending: boolean): boolean {
  if (isSending) showToast('正在提交，请稍等')
  return isSending
}
