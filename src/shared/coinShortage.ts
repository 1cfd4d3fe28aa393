import { type Page, router } from '@/core/router'
import { showToast } from '@/ui/feedback'
import { showIconNotice } from '@/ui/sheets'
import { openRechargeIfAvailable } from './recharge'

/**
 * Tells users that they don't have enough copper coins. Returns true if they have visited the recharge page: then load
 * visible balances again. If `page` is closed, only a toast appears, because a sheet would interrupt what the user does
 * now.
 */
export async function showInsufficientCoinsSheet(page: Pick<Page, 'alive'>, message = ''): Promise<boolean> {
  const reason = message.trim() || '当前铜币不足，充值后再购买。'
  if (!page.alive) {
    showToast(reason, { place: 'centre', long: true })
    return false
  }
  const wantsMore = await showIconNotice({
    icon: 'paid',
    accent: '#ffb830',
    title: '铜币不足',
    message: reason,
    actionLabel: '去充值',
    testId: 'coin-shortage',
  })
  return wantsMore && openRechargeIfAvailable(page)
}

/**
 * The same for virtual coins (虚拟币). They can only be earned, so this leads to the wallet. Returns true if the user has
 * visited it.
 */
export async function showCoinsShortDialog(message = ''): Promise<boolean> {
  const wantsWallet = await showIconNotice({
    icon: 'toll',
    accent: '#ffb830',
    title: '微聊虚拟币不足',
    message: message.trim() || '可通过智能体转账到账或出售商品获得虚拟币。',
    actionLabel: '查看钱包',
    testId: 'micro-coin-shortage',
  })
  if (wantsWallet) await router.push('/simMicroWallet')
  return wantsWallet
}
