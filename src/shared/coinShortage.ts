import type { Page } from '@/core/router'
import { showIconNotice } from '@/ui/sheets'
import { openRechargeIfAvailable } from './recharge'

/**
 * Something costs more copper coins than the user has. True when they went to get more: balances that are shown are old
 * then.
 */
export async function showInsufficientCoinsSheet(page: Pick<Page, 'alive'>, message = ''): Promise<boolean> {
  const wantsMore = await showIconNotice({
    icon: 'paid',
    accent: '#ffb830',
    title: '铜币不足',
    message: message.trim() || '当前铜币不足，充值后再购买。',
    actionLabel: '去充值',
    testId: 'coin-shortage',
  })
  return wantsMore && openRechargeIfAvailable(page)
}
