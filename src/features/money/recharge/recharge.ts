import { ApiException, hasCode } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type AppLocation, type Page, router } from '@/core/router'
import { settings } from '@/core/settings'
import { openInBrowser } from '@/platform/openInBrowser'
import { type PaymentOutcome, payments } from '@/platform/payments'
import { haptic } from '@/platform/phone'
import { followBalances } from '@/shared/energy'
import { rechargeStatus, showRechargeClosedSheet } from '@/shared/recharge'
import { showSnack, tellFailure } from '@/ui/feedback'
import { parseCustomAmount } from './amounts'
import { createRechargeOrder, fetchPayChannels, fetchRechargeBalance, type RechargeOrder } from './api'
import { type OpenOrdersHolder, openOrders, tellArrived } from './openOrders'
import { effectivePayChannel, type PayChannel } from './payChannels'

interface RechargeState {
  /** In yuan. Undefined while the user enters another amount. */
  readonly preset: number | undefined
  readonly customText: string
  readonly channel: PayChannel | undefined
  readonly creatingOrder: boolean
}

export interface RechargeTools {
  payments: typeof payments
  openInBrowser: typeof openInBrowser
  /** Asks for another tap if the browser only opens pages during one. Returns false if the user cancels. */
  askToOpen(): Promise<boolean>
  orders: OpenOrdersHolder
  /** Tells the user that the coins have arrived. Returns true if they want to exchange them for energy. */
  showArrival(): Promise<boolean>
  open(location: AppLocation): unknown
}

const appTools: Omit<RechargeTools, 'showArrival' | 'askToOpen'> = {
  payments,
  openInBrowser,
  orders: openOrders,
  open: router.push,
}

export const amountOf = ({ preset, customText }: Pick<RechargeState, 'preset' | 'customText'>): number | undefined =>
  preset ?? parseCustomAmount(customText)

/** Lets the user choose an amount and pay it. `openOrders` follows the payment, also after the page is closed. */
export function createRecharge(
  page: Pick<Page, 'alive' | 'isCurrent' | 'onClose'>,
  given: Pick<RechargeTools, 'showArrival' | 'askToOpen'> & Partial<RechargeTools>,
) {
  const tools: RechargeTools = { ...appTools, ...given }
  const balance = asyncHolder(fetchRechargeBalance)
  const channels = asyncHolder(fetchPayChannels)
  const state = stateHolder<RechargeState>({
    preset: 1,
    customText: '',
    channel: undefined,
    creatingOrder: false,
  })
  const { orders } = tools

  async function tellArrival() {
    void balance.refresh()
    // don't cover what the user has opened over this page
    if (!page.isCurrent()) return tellArrived()
    if ((await tools.showArrival()) && page.alive) tools.open('/energyPage?tab=exchange')
  }
  page.onClose(
    orders.listen({
      onPaid: () => void tellArrival(),
      onLate() {
        void balance.refresh()
        showSnack('暂时还没确认到账，付款成功的话稍后会自动到账，可在账单中查看', { color: '#8a5a1c' })
      },
    }),
  )
  followBalances(page, () => ({ coins: balance.state.get().value?.balance }), balance.refresh)

  /**
   * The number of the newest payment. Users may come back from another app without a result and pay again. Then only
   * the newer payment changes the button.
   */
  let newest = 0
  type Mark = (isCreating: boolean) => void

  /** Returns undefined if only the service knows whether the user has paid. */
  async function openPayment(order: RechargeOrder, mark: Mark): Promise<PaymentOutcome | 'blocked' | undefined> {
    const { payType, wechatOrder, alipayOrder, url } = order
    if (payType === 'WECHAT_SDK') {
      mark(false)
      return tools.payments.payWithWechat({ ...wechatOrder, appId: wechatOrder.appId || settings.wechatAppId })
    }
    if (payType === 'ALIPAY_SDK') {
      mark(false)
      return tools.payments.payWithAlipay(alipayOrder)
    }
    if (!/^https?:\/\//i.test(url) || !URL.canParse(url)) throw new ApiException('支付服务返回的链接无效，请稍后重试')
    if (!(await tools.askToOpen())) return 'cancelled'
    return tools.openInBrowser(url).then(
      () => undefined,
      () => 'blocked',
    )
  }

  async function pay(amount: number, mark: Mark): Promise<void> {
    const order = await createRechargeOrder(
      amount,
      effectivePayChannel(channels.state.get().value ?? [], state.get().channel),
    )
    // don't open a payment over another page. An order that isn't paid costs nothing
    if (!page.isCurrent()) return
    if (!order.orderNumber) return showSnack('创建支付订单失败，请稍后重试', { error: true })
    const { orderNumber } = order
    orders.add(orderNumber)
    const outcome = await openPayment(order, mark).catch((error) => {
      orders.drop(orderNumber)
      throw error
    })
    mark(false)
    if (outcome !== 'blocked' && outcome !== 'cancelled') return orders.waitFor(orderNumber)
    orders.drop(orderNumber)
    if (!page.alive) return
    if (outcome === 'blocked') showSnack('无法打开支付页面，请稍后重试', { error: true })
    else showSnack('已取消支付')
  }

  /** Shows the sheet that every link to recharging shows while it is closed. */
  const tellClosed = (message: string) => {
    void rechargeStatus.refresh()
    void showRechargeClosedSheet(message)
  }

  return {
    state: state as Watchable<RechargeState>,
    orders: orders.state,
    payAnew: orders.stopWaiting,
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
    /** Clearing the field doesn't select a preset amount again, so that nothing is paid by mistake. */
    typeAmount: (customText: string) => state.patch(customText ? { customText, preset: undefined } : { customText }),
    chooseChannel(channel: PayChannel) {
      haptic()
      state.patch({ channel })
    },

    async startRecharge(): Promise<void> {
      const amount = amountOf(state.get())
      if (!amount || state.get().creatingOrder || orders.state.get().isWaiting) return
      haptic('medium')
      const mine = ++newest
      const mark: Mark = (creatingOrder) => {
        if (mine === newest) state.patch({ creatingOrder })
      }
      mark(true)
      try {
        await pay(amount, mark)
      } catch (error) {
        console.debug(`create pay error => ${error}`)
        if (!page.alive) return
        if (hasCode(error, 50302)) tellClosed(error instanceof ApiException ? error.message : '')
        else tellFailure(error, '支付请求失败，请稍后重试', (text) => showSnack(text, { error: true }))
      } finally {
        mark(false)
      }
    },
  }
}

export type Recharge = ReturnType<typeof createRecharge>
