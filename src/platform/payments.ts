import { hasHost, nativeChannel } from './host'
import { WordedError } from './wordedError'

/** "unknown": the other company's app gave no clear answer, so only the service can tell. */
export type PaymentOutcome = 'success' | 'failed' | 'cancelled' | 'unknown'

export interface WechatOrder {
  readonly appId: string
  readonly partnerId: string
  readonly prepayId: string
  readonly packageValue: string
  readonly nonceStr: string
  readonly timeStamp: string
  readonly sign: string
}

/** The payment kits, with their own result codes. */
export interface PaymentKits {
  isWechatInstalled(appId: string): Promise<boolean>
  /** Resolves to the kit's error code. */
  payWithWechat(order: WechatOrder): Promise<number>
  /** Resolves to the kit's result status. */
  payWithAlipay(order: string): Promise<string>
}

const LIMIT_MS = 600_000
const channel = nativeChannel('com.tidewell/payments')

/** Browsers have no kits. There people pay on a page of the service. */
const ownKits: PaymentKits = {
  isWechatInstalled: async (appId) => hasHost() && channel.invoke<boolean>('isWechatInstalled', { appId }),
  payWithWechat: (order) => channel.invoke('payWithWechat', { ...order }),
  payWithAlipay: (order) => channel.invoke('payWithAlipay', { order }),
}

async function orNobodyKnows<T>(answer: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), LIMIT_MS)
  })
  return Promise.race([answer, late]).finally(() => clearTimeout(timer))
}

export function createPayments(kits: PaymentKits = ownKits) {
  return {
    async payWithWechat(order: WechatOrder): Promise<PaymentOutcome> {
      if (!(await kits.isWechatInstalled(order.appId)))
        throw new WordedError('没有检测到微信，请先安装微信或换用支付宝')
      const code = await orNobodyKnows(kits.payWithWechat(order))
      if (code === undefined) return 'unknown'
      return code === 0 ? 'success' : code === -2 ? 'cancelled' : 'failed'
    },

    async payWithAlipay(order: string): Promise<PaymentOutcome> {
      if (!order) throw new WordedError('支付宝订单创建失败，请稍后重试')
      const status = Number.parseInt((await orNobodyKnows(kits.payWithAlipay(order))) ?? '', 10)
      if (status === 9000) return 'success'
      if (status === 6001) return 'cancelled'
      return Number.isNaN(status) || [6002, 6004, 8000].includes(status) ? 'unknown' : 'failed'
    },
  }
}

export type Payments = ReturnType<typeof createPayments>
export const payments: Payments = createPayments()
