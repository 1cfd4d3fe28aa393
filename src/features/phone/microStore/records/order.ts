/*
 * Turns an order sent by the service into a MicroOrder and answers questions about its state.
 * readOrder fills gaps with defaults, so the predicates and logisticsLabel can work on plain
 * strings without checking for undefined. Two codes decide together: status tells whether the
 * order is paid, and logisticsStatus tells where payment or delivery stands. ORDER_FILTERS offers
 * the same predicates under the keys of OrderFilter, so a list and a single order are judged by
 * one rule.
 */
import { fieldsOf } from '@/core/fields'
import { type JsonObject, readBool, readInt, readObjectList, readRawText, readTime } from '@/core/json'
import { requireId } from '@/core/requireId'
import type { ParcelWords } from './checkout'
import { isCode, productPicture } from './product'

/** A step of the delivery. */
export interface MicroOrderEvent {
  readonly id: string
  readonly title: string
  readonly description: string
  readonly eventTime: Date | undefined
}

/** The order of a product, which may be unpaid. */
export interface MicroOrder extends ParcelWords {
  readonly id: string
  readonly productId: string
  readonly sellerName: string
  readonly buyerName: string
  readonly productName: string
  readonly priceCoins: number
  readonly deliveryContent: string
  /** "SUCCESS" if paid, "PENDING_PAYMENT" if not. */
  readonly status: string
  readonly createTime: Date | undefined
  readonly productImageUrl: string
  readonly payerType: string
  readonly payerName: string
  readonly recipientType: string
  readonly recipientId: string
  readonly recipientName: string
  readonly logisticsStatus: string
  readonly logisticsCompany: string
  readonly trackingNo: string
  /** Whether the order has an address and tracking. Older orders don't. */
  readonly enhancedCheckout: boolean
  readonly logisticsEvents: readonly MicroOrderEvent[]
}

/**
 * Reads the event's id with readRawText instead of requireId, so a missing id isn't checked here
 * as it is for the order itself.
 */
const readEvent = (item: JsonObject): MicroOrderEvent => ({
  id: readRawText(item.id),
  title: readRawText(item.title),
  description: readRawText(item.description),
  eventTime: readTime(fieldsOf(item)('eventTime')),
})

/**
 * requireId rejects an order without an id, while the other fields fall back. A missing payer or
 * recipient name is taken from item.buyerName and then becomes "我". That fallback reads just the
 * new field name: { buyerName: '小舟' } gives the payer "小舟", but { buyer_name: '小舟' } gives "我".
 */
export function readOrder(item: JsonObject): MicroOrder {
  const of = fieldsOf(item)
  // Read before the object is built because productPicture needs it too, to find the picture of a
  // product that came without a URL.
  const productId = readRawText(of('productId'))
  return {
    id: requireId(item.id),
    productId,
    sellerName: readRawText(of('sellerName'), '澜汀店主'),
    buyerName: readRawText(of('buyerName'), '微聊用户'),
    productName: readRawText(of('productName'), '已购商品'),
    priceCoins: readInt(of('priceCoins')),
    deliveryContent: readRawText(of('deliveryContent')),
    status: readRawText(item.status, 'SUCCESS'),
    createTime: readTime(of('createTime')),
    productImageUrl: productPicture(productId, of('productImageUrl')),
    payerType: readRawText(of('payerType'), 'USER'),
    payerName: readRawText(of('payerName') ?? item.buyerName, '我'),
    recipientType: readRawText(of('recipientType'), 'USER'),
    recipientId: readRawText(of('recipientId')),
    recipientName: readRawText(of('recipientName') ?? item.buyerName, '我'),
    receiverName: readRawText(of('receiverName')),
    receiverPhone: readRawText(of('receiverPhone')),
    shippingAddress: readRawText(of('shippingAddress')),
    buyerNote: readRawText(of('buyerNote')),
    logisticsStatus: readRawText(of('logisticsStatus'), 'COMPLETED'),
    logisticsCompany: readRawText(of('logisticsCompany')),
    trackingNo: readRawText(of('trackingNo')),
    enhancedCheckout: readBool(of('enhancedCheckout'), 'trimmed'),
    logisticsEvents: readObjectList(of('logisticsEvents'), readEvent),
  }
}

const isPendingPayment = ({ status }: MicroOrder) => isCode(status, 'PENDING_PAYMENT')
/** An agent was asked to pay and hasn't decided yet. */
const isPaymentRequested = ({ logisticsStatus }: MicroOrder) => isCode(logisticsStatus, 'PAYMENT_REQUESTED')

/** Whether the user can choose a payer again. */
export const canPayNow = (order: MicroOrder): boolean => isPendingPayment(order) && !isPaymentRequested(order)

/**
 * Wider than canPayNow: an order with PAYMENT_REQUESTED is waiting, but the user can't pay for it
 * until the agent has decided.
 */
export const isWaitingOrder = (order: MicroOrder): boolean => isPendingPayment(order) || isPaymentRequested(order)

/** A paid order counts as delivered, even if it is still on its way. */
export const isDeliveredOrder = ({ logisticsStatus, status }: MicroOrder): boolean =>
  isCode(logisticsStatus, 'DELIVERED') || isCode(status, 'SUCCESS')

export const isPaidByAgent = ({ payerType }: MicroOrder): boolean => isCode(payerType, 'AGENT')
export const isGiftToAgent = ({ recipientType }: MicroOrder): boolean => isCode(recipientType, 'AGENT')

const LOGISTICS_LABELS: Readonly<Record<string, string>> = {
  DELIVERED: '已送达',
  IN_TRANSIT: '运输中',
  WAITING_SHIPMENT: '待发货',
  PAYMENT_REQUESTED: '等待好友决定',
  WAITING_PAYMENT: '待付款',
}

/**
 * The keys are upper case, so the code is converted before the lookup. COMPLETED, the default of
 * readOrder, has no entry and gets "已完成" like any unknown code.
 */
export const logisticsLabel = ({ logisticsStatus }: MicroOrder): string =>
  LOGISTICS_LABELS[logisticsStatus.toUpperCase()] ?? '已完成'

export type OrderFilter = 'ALL' | 'WAITING' | 'DELIVERED'

/**
 * The Record type demands a predicate for each OrderFilter, so a new filter won't compile without
 * one. The groups aren't a partition: a SUCCESS order with PAYMENT_REQUESTED passes both WAITING
 * and DELIVERED, and an order with other codes may pass ALL alone.
 */
export const ORDER_FILTERS: Readonly<Record<OrderFilter, (order: MicroOrder) => boolean>> = {
  ALL: () => true,
  WAITING: isWaitingOrder,
  DELIVERED: isDeliveredOrder,
}
