import { apiErrorTextOr, hasCode } from '@/core/api'
import { type Page, router } from '@/core/router'
import { showInAppBanner } from '@/ui/feedback'
import { showIconNotice } from '@/ui/sheets'

/** Something costs more energy than the user has: says so and leads to where there is more. */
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
 * Whether the service has refused something for want of energy: then this says so. Not to somebody who has left `page`,
 * though: a dialog would open over what they are typing now.
 */
export function tellEnergyShortage(error: unknown, page?: Pick<Page, 'alive'>): boolean {
  const isShort = hasCode(error, 40201) && page?.alive !== false
  if (isShort) void showEnergyShortageDialog(apiErrorTextOr(error, ''))
  return isShort
}

/** The same for a talk, which goes on below it: a reply was not written. A tap leads to where there is more. */
export function showEnergyShortNotice(needed?: number): void {
  showInAppBanner({
    title: '能量不足',
    message: needed === undefined ? '当前能量不足，无法继续聊天哦' : `本次需要 ${needed} 能量，请补充能量后重试`,
    color: '#f44336',
    onTap: () => void router.push('/energyPage'),
  })
}
