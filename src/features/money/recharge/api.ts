/*
 * Talks to the service about the coin balance, the payment channels and the recharge orders, and
 * turns its loosely typed answers into the types used by the recharge page. Failures are treated
 * by importance: a balance or an order raises an error with a message, while missing channels
 * become an empty list.
 */
import { apiGet, apiPost, askObject, loggingCall, raisingCall } from '@/core/api'
import { asJsonObject, readInt, readText, textOf } from '@/core/json'
import type { WechatOrder } from '@/platform/payments'
import { formatRechargePrice, rechargeTierType } from './amounts'
import { type PayChannel, readPayChannels } from './payChannels'

export interface RechargeBalance {
  /** Copper coins. */
  readonly balance: number
  /** Yuan amounts whose first purchase gives twice the coins. */
  readonly doubledAmounts: ReadonlySet<number>
}

/**
 * Accepts a real list or a list written as text: "[6,30]" loses its brackets, is split at the
 * comma and becomes the set of 6 and 30. Entries that read as 0 or less are dropped.
 */
function readDoubledAmounts(value: unknown): Set<number> {
  const listed = Array.isArray(value) ? value : textOf(value).replace(/[[\]]/g, '').split(',')
  return new Set(listed.map((amount) => readInt(amount)).filter((amount) => amount > 0))
}

/** Both keys are misspelt by the service. */
export async function fetchRechargeBalance(): Promise<RechargeBalance> {
  const data = asJsonObject(await raisingCall('余额加载失败，请稍后重试', apiGet('/user/getUserBanlance')))
  return { balance: readInt(data?.banlance), doubledAmounts: readDoubledAmounts(data?.doubleRechage) }
}

/** Returns an empty list if it fails. The user can't choose a channel then, but still pay. */
export const fetchPayChannels = async (): Promise<PayChannel[]> =>
  readPayChannels(await loggingCall(apiGet('/pay/channels')).catch(() => undefined))

export interface RechargeOrder {
  readonly orderNumber: string
  /** Which payment SDK to use. For all other values, `url` is opened. */
  readonly payType: string
  readonly url: string
  readonly alipayOrder: string
  readonly wechatOrder: WechatOrder
}

/**
 * A preset of 6 yuan is sent as price "6" with type 2, its position among the presets. A typed 0.5
 * is sent as "0.50" with type 0.
 */
export async function createRechargeOrder(amount: number, channel: PayChannel | undefined): Promise<RechargeOrder> {
  const body = {
    price: formatRechargePrice(amount),
    body: '充值',
    vip_status: 0,
    type: rechargeTierType(amount),
    channel,
  }
  const call = apiPost('/pay/getWxPay', { body })
  // The last message is for an answer that isn't an object, such as an empty list.
  const data = await askObject('创建支付订单失败，请稍后重试', call, '支付服务未返回支付链接，请稍后重试')
  return {
    orderNumber: readText(data.order_number),
    payType: readText(data.pay_type),
    url: readText(data.url),
    alipayOrder: readText(data.order_string),
    wechatOrder: {
      appId: textOf(data.appid),
      partnerId: textOf(data.partnerid),
      prepayId: textOf(data.prepayid),
      packageValue: textOf(data.package_code),
      nonceStr: textOf(data.noncestr),
      timeStamp: textOf(data.timestamp),
      sign: textOf(data.sign),
    },
  }
}

/**
 * Only the exact answer "success" means paid. A rejected request is left to the caller, and
 * openOrders.ts counts it as not paid.
 */
export const isOrderPaid = async (orderNumber: string): Promise<boolean> =>
  (await loggingCall(apiPost('/pay/checkPay', { body: { order_number: orderNumber } }))) === 'success'
