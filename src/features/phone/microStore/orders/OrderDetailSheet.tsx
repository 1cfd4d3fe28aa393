/*
 * Shows an order's details in a sheet and reports whether the user wants to pay again. The answer
 * travels through onClose: the payment button passes true, while closing the sheet passes nothing,
 * and showOrder turns everything but true into false. The sheet doesn't pay by itself, it leaves
 * that to whoever awaits showOrder. Delivery and logistics appear only for orders with
 * enhancedCheckout, whereas the purchase and the product's content are always shown.
 */
import type { ReactNode } from 'react'
import { copyText } from '@/platform/clipboard'
import { haptic } from '@/platform/phone'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { showAppSheet } from '@/ui/sheets'
import { formatClockTime, formatDate, twoDigits } from '@/ui/text/times'
import { CheckoutHintLine } from '../checkout/formPieces'
import { SheetSection, StoreSheet } from '../pieces/StoreSheet'
import {
  canPayNow,
  isGiftToAgent,
  isPaidByAgent,
  isWaitingOrder,
  logisticsLabel,
  type MicroOrder,
  type MicroOrderEvent,
} from '../records/order'
import styles from './OrderDetailSheet.module.css'

/**
 * A missing time becomes an empty string, which Row then replaces with its placeholder, while the
 * timeline shows an empty time.
 */
const formatTime = (time: Date | undefined) =>
  time ? `${formatDate(time)} ${formatClockTime(time)}:${twoDigits(time.getSeconds())}` : ''

const Rows = ({ children }: { children: ReactNode }) => <div className={styles.rows}>{children}</div>

/**
 * The placeholder appears only for an empty value. Rows that join two parts, such as the payer and
 * the way of payment, are never empty, so a missing name leaves just the separator and the second
 * part there.
 */
const Row = ({ label, value }: { label: string; value: string }) => (
  <p className={styles.row}>
    <span>{label}</span>
    <span>{value || '未填写'}</span>
  </p>
)

/**
 * Without events, the delivery is presented as completed. An event with an empty id uses its
 * position as the key, so that several of them don't share one.
 */
const Timeline = ({ events }: { events: readonly MicroOrderEvent[] }) =>
  events.length === 0 ? (
    <CheckoutHintLine icon="verified_outlined" text="模拟物流已完成送达" />
  ) : (
    <ol className={styles.timeline}>
      {events.map(({ id, title, description, eventTime }, index) => (
        <li key={id || index}>
          <strong>{title}</strong>
          {description && <p>{description}</p>}
          <time>{formatTime(eventTime)}</time>
        </li>
      ))}
    </ol>
  )

async function copyTrackingNumber(text: string) {
  // If copying didn't succeed, there is neither a vibration nor a message, so the user isn't told
  // that the number was copied.
  if (!(await copyText(text))) return
  haptic()
  showToast('物流单号已复制')
}

/**
 * The optional argument of onClose becomes the result of the sheet. The close handler below calls
 * it without arguments, so nothing that StoreSheet might pass can be taken for a wish to pay.
 */
function OrderDetailSheet({ order, onClose }: { order: MicroOrder; onClose: (paysAgain?: boolean) => void }) {
  // One of phone and address is enough to show both rows: with a phone but no address, the address
  // row shows the placeholder. Only if both are empty does the hint about the buyer replace them.
  // An empty tracking number hides the copy button.
  const { trackingNo, receiverPhone, shippingAddress } = order
  // The waiting mark is undefined rather than false because React would write a false data
  // attribute as text, and a style that tests for its presence would still match.
  return (
    <StoreSheet
      size="middle"
      picture={order.productImageUrl}
      title={order.productName}
      details={
        <>
          <em className={styles.status} data-waiting={isWaitingOrder(order) || undefined}>
            {logisticsLabel(order)}
          </em>
          {order.priceCoins} 虚拟币
        </>
      }
      onClose={() => onClose()}
      testId="micro-order"
      footer={
        canPayNow(order) && (
          <PrimaryButton label="重新选择付款方式" onTap={() => onClose(true)} testId="micro-order-pay" />
        )
      }
    >
      <SheetSection icon="receipt_long_outlined" title="购买信息">
        <Rows>
          <Row label="订单编号" value={order.id} />
          <Row label="付款方式" value={`${order.payerName} · ${isPaidByAgent(order) ? '好友代付' : '自己付款'}`} />
          <Row label="收货对象" value={`${order.recipientName} · ${isGiftToAgent(order) ? '智能体好友' : '自己'}`} />
          <Row label="店铺" value={order.sellerName} />
          <Row label="下单时间" value={formatTime(order.createTime)} />
        </Rows>
      </SheetSection>
      {order.enhancedCheckout && (
        <>
          <SheetSection icon="location_on_outlined" title="收货信息">
            <Rows>
              <Row label="收货人" value={order.receiverName} />
              {receiverPhone || shippingAddress ? (
                <>
                  <Row label="手机号" value={receiverPhone} />
                  <Row label="地址" value={shippingAddress} />
                </>
              ) : (
                <CheckoutHintLine icon="lock_outlined" text="手机号和地址只有买家能看到" />
              )}
              {order.buyerNote && <Row label="随礼留言" value={order.buyerNote} />}
            </Rows>
          </SheetSection>
          <SheetSection icon="local_shipping_outlined" title="物流信息">
            <Rows>
              <Row label="承运方" value={order.logisticsCompany} />
              <div className={styles.row}>
                <span>物流单号</span>
                <strong>{trackingNo}</strong>
                {trackingNo && (
                  <IconButton
                    icon="content_copy"
                    size={15}
                    color="var(--accent)"
                    label="复制物流单号"
                    onTap={() => void copyTrackingNumber(trackingNo)}
                  />
                )}
              </div>
              <Timeline events={order.logisticsEvents} />
            </Rows>
          </SheetSection>
        </>
      )}
      <SheetSection icon="inventory_2_outlined" title="商品内容">
        <p className={styles.content}>{order.deliveryContent || '暂无商品内容'}</p>
      </SheetSection>
    </StoreSheet>
  )
}

/** Resolves to true if the user wants to choose a payment again. */
export const showOrder = async (order: MicroOrder): Promise<boolean> =>
  (await showAppSheet<boolean>(({ close }) => <OrderDetailSheet order={order} onClose={close} />, {
    heightShare: 0.9,
  })) === true
