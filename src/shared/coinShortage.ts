import { type Page, router } from '@/core/router'
import { showToast } from '@/ui/feedback'
import { showIconNotice } from '@/ui/sheets'
import { openRechargeIfAvailable } from './recharge'

/**
 * Something costs more copper coins than the user has. True when they went to get more: balances that are shown are old
 * then. Whoever has left `page` only reads it: a sheet would open over what they do now.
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

/** The same for virtual coins (虚拟币). They can't be bought, only earned; so it leads to the wallet, and true means they were there. */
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
