/*
 * Draws an order as a card in which a tap anywhere calls onOpen with that order. The records'
 * functions decide what it says: a gift to an agent names recipientName, another order
 * receiverName, and a payer is shown only if an agent paid. The label at the end depends on
 * canPayNow, but both labels lead to the same onOpen. The content consists of spans and other
 * inline elements because a button may not contain blocks.
 */
import { Icon } from '@/ui/Icon'
import { formatMonthDayTime } from '@/ui/text/times'
import { ProductPicture } from '../pieces/ProductPicture'
import {
  canPayNow,
  isGiftToAgent,
  isPaidByAgent,
  isWaitingOrder,
  logisticsLabel,
  type MicroOrder,
} from '../records/order'
import styles from './OrderCard.module.css'

/**
 * The card keeps no state of its own, so a changed status shows once a new order is passed in.
 */
interface OrderCardProps {
  order: MicroOrder
  onOpen: (order: MicroOrder) => void
}

/** The whole card is one button, so the action at its end is only drawn like a button. */
export const OrderCard = ({ order, onOpen }: OrderCardProps) => (
  <button type="button" className={styles.card} data-testid={`micro-order-${order.id}`} onClick={() => onOpen(order)}>
    <span className={styles.head}>
      <Icon name="storefront" size={15} />
      <span>{order.sellerName}</span>
      <em data-waiting={isWaitingOrder(order) || undefined}>{logisticsLabel(order)}</em>
      <Icon name="chevron_right" size={16} />
    </span>
    <span className={styles.body}>
      <span className={styles.picture}>
        <ProductPicture src={order.productImageUrl} small />
      </span>
      <span className={styles.words}>
        <strong>{order.productName}</strong>
        <small>{isGiftToAgent(order) ? `收礼人 ${order.recipientName}` : `收货人 ${order.receiverName}`}</small>
        {isPaidByAgent(order) && <small className={styles.payer}>由 {order.payerName} 代付</small>}
        <small className={styles.time}>{formatMonthDayTime(order.createTime)}</small>
      </span>
      <b>{order.priceCoins} 币</b>
    </span>
    {canPayNow(order) ? (
      <span className={`${styles.action} ${styles.pay}`}>重新付款</span>
    ) : (
      <span className={styles.action}>查看订单</span>
    )}
  </button>
)
