import { ApiException, hasCode } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type AppLocation, type Page, router } from '@/core/router'
import { settings } from '@/core/settings'
import { openInBrowser } from '@/platform/openInBrowser'
import { PaymentError, type PaymentOutcome, payments } from '@/platform/payments'
import { haptic } from '@/platform/phone'
import { rechargeStatus, showRechargeClosedSheet } from '@/shared/recharge'
import { showSnack, tellFailure } from '@/ui/feedback'
import { parseCustomAmount } from './amounts'
import { createRechargeOrder, fetchPayChannels, fetchRechargeBalance, isOrderPaid, type RechargeOrder } from './api'
import { effectivePayChannel, type PayChannel } from './payChannels'

interface RechargeState {
  /** In yuan; nothing while the user types an amount. */
  readonly preset: number | undefined
  readonly customText: string
  readonly channel: PayChannel | undefined
  readonly creatingOrder: boolean
  readonly confirmingPayment: boolean
}

const MOST_CHECKS = 45
const BETWEEN_CHECKS = 2000

export interface RechargeTools {
  payments: typeof payments
  openInBrowser: typeof openInBrowser
  pause(milliseconds: number): Promise<unknown>
  /** Tells that the coins are there; true when the user wants to make energy of them. */
  showArrival(): Promise<boolean>
  open(location: AppLocation): unknown
}

const appTools: Omit<RechargeTools, 'showArrival'> = {
  payments,
  openInBrowser,
  pause: (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds)),
  open: router.push,
}

export const amountOf = ({ preset, customText }: Pick<RechargeState, 'preset' | 'customText'>): number | undefined =>
  preset ?? parseCustomAmount(customText)

/** Choosing an amount and paying it. Everything lives with the page: the next visit begins anew. */
export function createRecharge(
  page: Pick<Page, 'alive'>,
  given: Pick<RechargeTools, 'showArrival'> & Partial<RechargeTools>,
) {
  const tools: RechargeTools = { ...appTools, ...given }
  const balance = asyncHolder(fetchRechargeBalance)
  const channels = asyncHolder(fetchPayChannels)
  const state = stateHolder<RechargeState>({
    preset: 1,
    customText: '',
    channel: undefined,
    creatingOrder: false,
    confirmingPayment: false,
  })

  /**
   * While another company's app is in front the user may come back without an answer and pay anew: then only the newer
   * payment has a say in what the button shows.
   */
  let newest = 0
  type Mark = (flags: Partial<Pick<RechargeState, 'creatingOrder' | 'confirmingPayment'>>) => void

  /** Answers nothing where only the service can tell what came of it. */
  async function openPayment(order: RechargeOrder, mark: Mark): Promise<PaymentOutcome | 'blocked' | undefined> {
    const { payType, wechatOrder, alipayOrder, url } = order
    if (payType === 'WECHAT_SDK') {
      mark({ creatingOrder: false })
      return tools.payments.payWithWechat({ ...wechatOrder, appId: wechatOrder.appId || settings.wechatAppId })
    }
    if (payType === 'ALIPAY_SDK') {
      mark({ creatingOrder: false })
      return tools.payments.payWithAlipay(alipayOrder)
    }
    if (!/^https?:\/\//i.test(url) || !URL.canParse(url)) throw new ApiException('支付服务返回的链接无效，请稍后重试')
    return tools.openInBrowser(url).then(
      () => undefined,
      () => 'blocked',
    )
  }

  /** A check that fails only means "not yet". */
  async function waitForPayment(orderNumber: string, mark: Mark): Promise<boolean> {
    mark({ confirmingPayment: true })
    let isPaid = false
    // checks that hang must not keep the button locked for many times as long
    const end = performance.now() + MOST_CHECKS * BETWEEN_CHECKS
    const hasTime = () => page.alive && performance.now() < end
    for (let check = 0; check < MOST_CHECKS && hasTime() && !isPaid; check++) {
      isPaid = await isOrderPaid(orderNumber).catch(() => false)
      if (!isPaid) await tools.pause(BETWEEN_CHECKS)
    }
    if (page.alive) void balance.refresh()
    mark({ confirmingPayment: false })
    return isPaid
  }

  async function pay(amount: number, mark: Mark): Promise<void> {
    const order = await createRechargeOrder(
      amount,
      effectivePayChannel(channels.state.get().value ?? [], state.get().channel),
    )
    if (!page.alive) return
    if (!order.orderNumber) return showSnack('创建支付订单失败，请稍后重试', { error: true })
    const outcome = await openPayment(order, mark)
    if (!page.alive) return
    if (outcome === 'blocked') return showSnack('无法打开支付页面，请稍后重试', { error: true })
    if (outcome === 'cancelled') return showSnack('已取消支付')
    mark({ creatingOrder: false })
    const isPaid = await waitForPayment(order.orderNumber, mark)
    if (!page.alive) return
    if (!isPaid) return showSnack('暂时还没确认到账，付款成功的话稍后会自动到账，可在账单中查看', { color: '#8a5a1c' })
    if ((await tools.showArrival()) && page.alive) tools.open('/energyPage')
  }

  /** Recharging is closed: the same sheet as at every other entry. */
  const tellClosed = (message: string) => {
    void rechargeStatus.refresh()
    void showRechargeClosedSheet(message)
  }

  return {
    state: state as Watchable<RechargeState>,
    balance,
    channels,
    tellClosed,

    choosePreset(preset: number) {
      haptic()
      state.patch({ preset, customText: '' })
    },
    chooseCustom() {
      haptic()
      state.patch({ preset: undefined })
    },
    /** An emptied field is still the chosen one: nothing can be paid then. */
    typeAmount: (customText: string) => state.patch(customText ? { customText, preset: undefined } : { customText }),
    chooseChannel(channel: PayChannel) {
      haptic()
      state.patch({ channel })
    },

    async startRecharge(): Promise<void> {
      const { creatingOrder, confirmingPayment } = state.get()
      const amount = amountOf(state.get())
      if (!amount || creatingOrder || confirmingPayment) return
      haptic('medium')
      const mine = ++newest
      const mark: Mark = (flags) => {
        if (mine === newest) state.patch(flags)
      }
      mark({ creatingOrder: true })
      try {
        await pay(amount, mark)
      } catch (error) {
        console.debug(`create pay error => ${error}`)
        if (!page.alive) return
        if (hasCode(error, 50302)) tellClosed(error instanceof ApiException ? error.message : '')
        else if (error instanceof PaymentError) showSnack(error.message, { error: true })
        else tellFailure(error, '支付请求失败，请稍后重试', (text) => showSnack(text, { error: true }))
      } finally {
        mark({ creatingOrder: false })
      }
    },
  }
}

export type Recharge = ReturnType<typeof createRecharge>
