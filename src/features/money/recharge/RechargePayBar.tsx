/*
 * Turns the state of a recharge into the footer with the channel picker, the price summary and the
 * pay button. Four holder values and the status are reduced to a few flags, and these flags decide
 * the label, the spinner and what a tap does. A tap either starts the recharge or, while the
 * service is closed, explains why that isn't possible.
 */
import { useHolder } from '@/core/holders'
import type { RechargeStatus } from '@/shared/recharge'
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { ignoreEarlyPayment } from '@/ui/ignoreEarlyTaps'
import { Spinner } from '@/ui/Spinner'
import { groupThousands } from '@/ui/text/groupThousands'
import { coinsFor, formatRechargePrice, isDoubled } from './amounts'
import type { RechargeBalance } from './api'
import { effectivePayChannel, type PayChannel, shouldShowChannelPicker } from './payChannels'
import styles from './RechargePayBar.module.css'
import { amountOf, type Recharge } from './recharge'

interface RechargePayBarProps {
  recharge: Recharge
  balance: RechargeBalance
  status: RechargeStatus | undefined
}

export function RechargePayBar({ recharge, balance, status }: RechargePayBarProps) {
  const state = useHolder(recharge.state)
  // Until the channels are loaded, the list is empty: the picker stays hidden and no channel is
  // preselected, but paying is possible.
  const channels = useHolder(recharge.channels.state).value ?? []
  const isConfirming = useHolder(recharge.orders).isWaiting
  const { creatingOrder } = state
  const amount = amountOf(state)
  // An unknown status counts as open, so a slow status request doesn't block paying. When closed,
  // the button stays enabled, because its tap shows the message.
  const isClosed = status?.enabled === false
  const isBusy = creatingOrder || isConfirming
  const canPay = !isClosed && amount !== undefined && !isBusy
  // A picked channel only counts while it is offered. If ALIPAY was picked and the list is just
  // WECHAT, the result is WECHAT.
  const channel = effectivePayChannel(channels, state.channel)

  // The order matters: a payment in progress is named even if the service closes meanwhile, and
  // the request for an amount is only reached when nothing else prevents paying.
  const label = () => {
    if (creatingOrder) return '正在创建订单...'
    if (isConfirming) return '正在确认支付...'
    if (isClosed) return '充值服务维护中'
    return canPay ? '立即充值' : '请选择充值金额'
  }
  return (
    <div className={styles.bar} ref={ignoreEarlyPayment}>
      {shouldShowChannelPicker(channels) && (
        <PayChannelSelector
          channels={channels}
          chosen={channel}
          onChoose={isBusy ? undefined : recharge.chooseChannel}
        />
      )}
      {!isClosed && (
        <p className={styles.summary}>
          {canPay && <PaySummary amount={amount} doubled={isDoubled(amount, balance.doubledAmounts)} />}
          {isConfirming && !creatingOrder && (
            <>
              付款页关掉了？
              <TextButton label="重新支付" height={36} onTap={recharge.payAnew} testId="recharge-anew" />
            </>
          )}
        </p>
      )}
      <button
        type="button"
        className={styles.pay}
        data-ready={canPay || isBusy ? '' : undefined}
        data-testid="recharge-pay"
        disabled={!canPay && !isClosed}
        aria-busy={isBusy}
        onClick={() => (isClosed ? recharge.tellClosed(status.message) : void recharge.startRecharge())}
      >
        {isBusy && <Spinner size={18} color="#fff" />}
        {label()}
      </button>
    </div>
  )
}

/**
 * For 6 yuan with doubling, this shows a price of 6 and 6 × 100 × 2 = 1200 coins.
 */
const PaySummary = ({ amount, doubled }: { amount: number; doubled: boolean }) => (
  <>
    支付 ¥{formatRechargePrice(amount)} · <Icon name="paid" size={14} color="var(--coin)" />
    <span data-doubled={doubled ? '' : undefined}>获得 {groupThousands(coinsFor(amount, doubled))} 铜币</span>
    {doubled && <small>双倍</small>}
  </>
)

/**
 * The Record type makes the type check fail if a channel is added to PayChannel without a label
 * and a colour here.
 */
const CHANNELS: Record<PayChannel, { label: string; color: string }> = {
  WECHAT: { label: '微信支付', color: '#07c160' },
  ALIPAY: { label: '支付宝', color: '#1677ff' },
}

interface PayChannelSelectorProps {
  channels: readonly PayChannel[]
  chosen: PayChannel | undefined
  /**
   * Undefined while an order is being created or confirmed. The buttons then stay visible, but
   * tapping them does nothing.
   */
  onChoose: ((channel: PayChannel) => void) | undefined
}

const PayChannelSelector = ({ channels, chosen, onChoose }: PayChannelSelectorProps) => (
  <div className={styles.channels}>
    {channels.map((channel) => {
      const { label, color } = CHANNELS[channel]
      return (
        <button
          key={channel}
          type="button"
          style={{ '--brand': color } as React.CSSProperties}
          aria-pressed={channel === chosen}
          data-testid={`pay-channel-${channel}`}
          onClick={() => channel !== chosen && onChoose?.(channel)}
        >
          <Icon name="account_balance_wallet" size={18} color={color} />
          {label}
          {channel === chosen && <Icon name="check" size={15} color={color} />}
        </button>
      )
    })}
  </div>
)
