/*
 * Tries the dialler first; if it can't be opened, copies the number and shows it in a long toast
 * either way.
 */
import { copyText } from '@/platform/clipboard'
import { openDialler } from '@/platform/dial'
import { haptic } from '@/platform/phone'
import { showToast } from '@/ui/feedback'

export async function dialHotline(number: string) {
  haptic('medium')
  if (openDialler(number)) return
  const copied = await copyText(number)
  showToast(copied ? `无法直接拨号，号码 ${number} 已复制` : `无法直接拨号，请拨打 ${number}`, { long: true })
}
