import { apiErrorTextOr, hasCode } from '@/core/api'
import { type Page, router } from '@/core/router'
import { showInAppBanner } from '@/ui/feedback'
import { showIconNotice } from '@/ui/sheets'

/** Tells users that they don't have enough energy, and leads to the page where they can get more. */
export async function showEnergyShortageDialog(message = ''): Promise<void> {
  const wantsMore = await showIconNotice({
    icon: 'bolt',
    accent: '#ffb830',
    title: '能量不足',
    message: message.trim() || '当前能量不足，暂时无法发送消息。',
    actionLabel: '获取能量',
    testId: 'energy-shortage',
  })
  if (wantsMore) void router.push('/energyPage')
}

/**
 * If the error means that the user lacks energy, shows the dialog above and returns true. Returns false if `page` is
 * closed, because the dialog would interrupt what the user does now.
 */
export function tellEnergyShortage(error: unknown, page?: Pick<Page, 'alive'>): boolean {
  const isShort = hasCode(error, 40201) && page?.alive !== false
  if (isShort) void showEnergyShortageDialog(apiErrorTextOr(error, ''))
  return isShort
}

/** A banner for conversations when a reply wasn't written. Unlike the dialog, it doesn't cover the conversation. */
export function showEnergyShortNotice(needed?: number): void {
  showInAppBanner({
    title: '能量不足',
    message: needed === undefined ? '当前能量不足，无法继续聊天哦' : `本次需要 ${needed} 能量，请补充能量后重试`,
    color: '#f44336',
    onTap: () => void router.push('/energyPage'),
  })
}
