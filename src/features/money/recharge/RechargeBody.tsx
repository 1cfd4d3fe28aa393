/*
 * Draws the display parts of the page where copper coins are bought. The balance, the recharge
 * status and the tap handlers come in as props, so loading and navigation stay with the caller.
 * The only state kept here is a timer flag that delays the notice for a status that isn't known
 * yet.
 */
import { useEffect, useState } from 'react'
import type { RechargeStatus } from '@/shared/recharge'
import { ActionButton, Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { figureSize, groupThousands } from '@/ui/text/groupThousands'
import styles from './RechargeBody.module.css'

export function CoinBalanceCard({ balance }: { balance: number }) {
  // The same grouped text is shown and passed to figureSize, so the font size is picked for what
  // the user really sees, separators included.
  const sum = groupThousands(balance)
  return (
    <section className={styles.balance}>
      <p>
        <span className={styles.coin}>
          <Icon name="paid" size={16} />
        </span>
        当前铜币余额
      </p>
      <p className={styles.sum}>
        <strong style={{ fontSize: figureSize(sum, 40, 205) }}>{sum}</strong> 铜币
      </p>
    </section>
  )
}

export const CoinLoadingView = () => (
  <div className={styles.loading} role="status">
    <span className={styles.bigCoin}>
      <Icon name="paid" size={34} />
    </span>
    加载中...
  </div>
)

export const CopperToEnergyEntry = ({ onTap }: { onTap: () => void }) => (
  <Tappable className={styles.entry} onTap={onTap}>
    <span className={styles.entryIcon}>
      <Icon name="paid" size={24} />
    </span>
    <span className={styles.words}>
      <strong>铜币兑换能量</strong>
      <small>铜币到账后，可在这里直接兑换聊天能量</small>
    </span>
    <Icon name="arrow_forward" size={19} color="var(--accent-light)" />
  </Tappable>
)

const Notice = ({ icon, title, message }: { icon: IconName; title: string; message: string }) => (
  <section className={styles.notice} role="status">
    <Icon name={icon} size={21} color="#d9a9e8" />
    <span className={styles.words}>
      <strong>{title}</strong>
      <small>{message}</small>
    </span>
  </section>
)

/** Appears late, because the status usually arrives at once and a short notice would only make the page jump. */
function UnknownStatusNotice() {
  const [isLate, setLate] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), 600)
    // If the status arrives after 200 ms, this component is unmounted and the timer cancelled, so
    // the notice never appears.
    return () => clearTimeout(timer)
  }, [])
  return isLate && <Notice icon="schedule" title="正在确认充值状态" message="铜币兑换能量仍可正常使用" />
}

/** Shows nothing while recharging is available. */
export function RechargeNotice({ status }: { status: RechargeStatus | undefined }) {
  // A separate component is needed because hooks can't be called conditionally here. Its timer
  // starts when it is mounted and ends when a status replaces it.
  if (!status) return <UnknownStatusNotice />
  return status.enabled ? null : <Notice icon="build_circle_outlined" title="充值服务维护中" message={status.message} />
}

/**
 * The rate is plain text, while coinsFor calculates with COINS_PER_YUAN in amounts.ts, so both
 * must be changed together.
 */
export const ExchangeRateStrip = ({ onInfo }: { onInfo: () => void }) => (
  <section className={styles.rate}>
    <Icon name="paid" size={16} color="#ffd700" />
    <span>兑换比例</span>
    <strong>1 元 = 100 铜币</strong>
    <ActionButton label="充值说明" title="充值说明" className={styles.info} onTap={onInfo}>
      <Icon name="info_outlined" size={16} />
    </ActionButton>
  </section>
)
