import { opensOnlyInTap } from '@/platform/openInBrowser'
import { operator } from '@/shared/operator'
import { PrimaryButton, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet, showConfirmSheet } from '@/ui/sheets'
import styles from './sheets.module.css'

const NOTES = () => [
  ['充值比例', '1 元人民币 = 100 铜币，充值后铜币立即到账。'],
  ['首充双倍', '标记「首充×2」的金额首次购买可获双倍铜币，每档仅限一次。'],
  ['兑换能量', '如需将铜币用于能量，请前往广场顶部的「每日签到」，在其中的兑换入口完成兑换。'],
  ['有效期', '充值获得的铜币永久有效，不设使用期限。'],
  ['退款说明', '虚拟商品充值后不支持退款，请确认后再充值。'],
  ['客服支持', `如有充值问题，请联系在线客服或发送邮件至 ${operator.mail}。`],
]

export const showRechargeNotes = (): Promise<unknown> =>
  showAppSheet(() => (
    <AppBottomSheet title="充值说明">
      <dl className={styles.notes}>
        {NOTES().map(([title, text]) => (
          <div key={title}>
            <dt>{title}</dt>
            <dd>{text}</dd>
          </div>
        ))}
      </dl>
    </AppBottomSheet>
  ))

/** Some browsers only open a page during a tap, not after waiting for the order. There the user must tap again. */
export const askToOpenPayment = async (): Promise<boolean> =>
  !opensOnlyInTap() ||
  showConfirmSheet({
    title: '支付页面已准备好',
    message: '付款后回到这里，铜币会自动到账',
    confirmLabel: '去支付',
    icon: 'payments',
    destructive: false,
  })

/** Returns true if the user wants to exchange the coins for energy. Taps beside the sheet don't close it. */
export async function showCopperArrivedSheet(): Promise<boolean> {
  const answer = await showAppSheet<boolean>(
    ({ close }) => (
      <AppBottomSheet floating padding="8px 20px 14px" testId="copper-arrived">
        <div className={styles.arrived}>
          <span className={styles.emblem}>
            <Icon name="check" size={32} />
          </span>
          <h2>铜币已到账</h2>
          <p>需要聊天能量时，可以现在直接兑换</p>
          <PrimaryButton label="去兑换能量" icon="paid" onTap={() => close(true)} />
          <TextButton label="稍后再说" color="var(--text-secondary)" onTap={() => close(false)} />
        </div>
      </AppBottomSheet>
    ),
    { dismissible: 'back', barrier: 0.35 },
  )
  return answer === true
}
