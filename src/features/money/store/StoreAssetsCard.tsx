import type { CSSProperties } from 'react'
import type { RechargeStatus } from '@/shared/recharge'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { formatVoiceBalance, isChatPassActive, passExpiryText, remainingPassText, type StoreWallet } from './records'
import styles from './StoreAssetsCard.module.css'

interface StoreAssetsCardProps {
  wallet: StoreWallet
  status: RechargeStatus | undefined
  /** The current time in milliseconds. */
  now: number
  onRecharge: () => void
}

export function StoreAssetsCard({ wallet, status, now, onRecharge }: StoreAssetsCardProps) {
  const { coinBalance, energyBalance, remainingVoiceSeconds, chatPassExpiresAt } = wallet
  const isOpen = status?.enabled !== false
  const label = isOpen ? '充值铜币' : '充值维护中'
  return (
    <section className={styles.card}>
      <header>
        <h2>
          <Icon name="account_balance_wallet" size={18} color="var(--accent-light)" />
          我的资产
        </h2>
        <ActionButton label={label} className={styles.recharge} onTap={onRecharge}>
          <span data-open={isOpen ? '' : undefined}>
            <Icon name={isOpen ? 'add' : 'build_circle_outlined'} size={16} />
            {label}
          </span>
        </ActionButton>
      </header>
      <div className={styles.stats}>
        <AssetStat icon="paid" value={String(coinBalance)} label="铜币" color="var(--gold)" />
        <AssetStat icon="bolt" value={String(energyBalance)} label="能量" color="var(--accent-light)" />
        <AssetStat
          icon="schedule"
          value={formatVoiceBalance(remainingVoiceSeconds)}
          label="语音时长"
          color="var(--mint)"
        />
      </div>
      {isChatPassActive(wallet, now) && (
        <div className={styles.pass}>
          <IconTile icon="all_inclusive" color="var(--gold)" size={32} />
          <span className={styles.words}>
            <strong>一日畅聊生效中</strong>
            <span className={styles.left}>
              {remainingPassText(chatPassExpiresAt, now)} · <span>{passExpiryText(chatPassExpiresAt)}</span>
            </span>
            <span className={styles.gold}>已覆盖标注适用的聊天模型</span>
          </span>
          <span className={styles.free}>{'适用聊天\n0 能量'}</span>
        </div>
      )}
    </section>
  )
}

const AssetStat = (props: { icon: IconName; value: string; label: string; color: string }) => (
  <div style={{ '--tone': props.color } as CSSProperties}>
    <strong>
      <Icon name={props.icon} size={17} color={props.color} />
      <span>{props.value}</span>
    </strong>
    <small>{props.label}</small>
  </div>
)
