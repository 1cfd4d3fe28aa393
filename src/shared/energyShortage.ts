import { apiErrorTextOr, hasCode } from '@/core/api'
import { type Page, router } from '@/core/router'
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
