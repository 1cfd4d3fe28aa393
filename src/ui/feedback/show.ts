import type { Page } from '@/core/router'
import type { IconName } from '../Icon'
import { bannerAccentColor } from './bannerAccent'
import { bannerSlot, gameNoticeSlot, type NoticeKind, snackSlot, toastSlot } from './slots'

/** Shows a short text that disappears by itself. `color` is its background. */
export function showToast(
  text: string,
  options: { place?: 'bottom' | 'centre'; long?: boolean; color?: string } = {},
): void {
  const { place = 'bottom', long = false, color } = options
  if (text.trim()) toastSlot.show({ text, place, seconds: long ? 3.5 : 2, color })
}

/** For a text that has become untrue. */
export const hideToast = () => toastSlot.clear()

/** Shows the result of an action in a bar near the bottom edge, with a button for a next step if there is one. */
export function showSnack(
  text: string,
  options: {
    seconds?: number
    error?: boolean
    /** before the text */
    icon?: IconName
    /** the background of the white text */
    color?: string
    action?: { label: string; onTap: () => void }
    /** The page that the action belongs to. The bar disappears with it. */
    page?: Pick<Page, 'onClose'>
    centred?: boolean
    testId?: string
  } = {},
): void {
  const { seconds = 4, error = false, page, ...rest } = options
  if (!text.trim()) return
  const id = snackSlot.show({ ...rest, text, seconds, error })
  page?.onClose(() => snackSlot.remove(id))
}

export const hideSnack = () => snackSlot.clear()

/** Shows one line over a game or chat for three seconds. The page below can still be used. */
export const showGameNotice = (text: string, kind: NoticeKind = 'info') => gameNoticeSlot.show({ text, kind })

/** Shows a notice with a title, which slides in from above on any page and stays for four seconds. */
export function showInAppBanner(banner: {
  title: string
  message?: string
  icon?: IconName
  /** shown instead of the icon */
  imageUrl?: string
  color?: string
  onTap?: () => void
}): void {
  const { title, message = '', icon = 'notifications_active', imageUrl, color, onTap } = banner
  const accent = bannerAccentColor(icon, color)
  bannerSlot.show({ kind: 'notice', title, message, icon, imageUrl: imageUrl?.trim(), accent, onTap })
}

/**
 * Announces a new message of the messenger like a phone does. Resolves to false when another banner replaced it before
 * the user had seen or closed it.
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

/** Hides the current banner. */
export const hideBanner = () => bannerSlot.clear()

/** For back guards: returns true while something is being sent, and tells the user to wait. */
export function mustWaitForSending(isSending: boolean): boolean {
  if (isSending) showToast('正在提交，请稍等')
  return isSending
}
