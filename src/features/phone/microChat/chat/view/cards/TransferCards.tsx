/*
 * Draws the cards for coin transfers: one for the transfer itself, and one for the receipt that
 * tells how it ended. Both format the amount with the same helper, so that it reads alike on both.
 */
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { hasFailed } from '@/shared/microChat/records/messageKinds'
import { Icon } from '@/ui/Icon'
import styles from './TransferCards.module.css'

/**
 * The statuses that end a transfer. One that isn't listed leaves the card open, without
 * `data-done`.
 */
const DONE: Readonly<Record<string, string>> = { ACCEPTED: '已被领取', RETURNED: '已退还', EXPIRED: '已过期' }

/**
 * A missing amount becomes "--", but 0 stays "0". Fractions are rounded: 12.5 is shown as "13
 * 虚拟币".
 */
const coinsOf = ({ transfer }: MicroChatMessage): string =>
  `${transfer?.amount === undefined ? '--' : Math.round(transfer.amount)} 虚拟币`

/** A transfer of coins by the user or the agent. */
export function TransferCard({ message }: { message: MicroChatMessage }) {
  const { transfer, content } = message
  // Upper case first, so that "accepted" is found too. A final status goes before a failed sending
  // in the label.
  const result = DONE[transfer?.status?.toUpperCase() ?? '']
  // a failed transfer can't be accepted
  const label = result ?? (hasFailed(message) ? '未转出' : '待领取')
  return (
    <div className={styles.transfer} data-done={result ? '' : undefined}>
      <div className={styles.top}>
        <span className={styles.emblem}>
          <Icon name={result ? 'done' : 'swap_horiz'} size={27} />
        </span>
        <div className={styles.words}>
          <p className={styles.amount}>{coinsOf(message)}</p>
          <p className={styles.remark}>{(transfer?.remark ?? content) || label}</p>
        </div>
      </div>
      <p className={styles.foot}>
        <span className={styles.name}>微聊转账</span>
        {label}
        <Icon name="chevron_right" size={16} color="#bbb" />
      </p>
    </div>
  )
}

/** Tells whether a transfer was accepted or returned. */
export function TransferReceiptCard({ message }: { message: MicroChatMessage }) {
  // All other types are drawn as returned, so pass only messages that are receipts.
  const isAccepted = message.messageType === 'TRANSFER_ACCEPTED'
  return (
    <div className={styles.receipt}>
      <span className={styles.mark}>
        <Icon name={isAccepted ? 'done' : 'undo'} size={24} />
      </span>
      <div className={styles.words}>
        <p className={styles.title}>{isAccepted ? '已收款' : '已退还'}</p>
        <p className={styles.line}>
          {isAccepted ? '转账已被领取' : '转账已退回'} · <span className={styles.coins}>{coinsOf(message)}</span>
        </p>
      </div>
      <Icon name="chevron_right" size={20} color="#bbb" />
    </div>
  )
}
