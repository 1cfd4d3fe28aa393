/*
 * Plays through a purchase of copper coins. An order is created and answered with the address of a
 * payment page; the form on that page posts back to it, which makes `take` credit the coins, and
 * the client learns of it by asking `/pay/checkPay`. The orders, and the amounts each user has
 * bought before, are kept in memory and shared by these steps.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import type { Person } from '../../world/records'

interface Order {
  readonly user: Person
  /** One coin costs a hundredth of a yuan. */
  readonly coins: number
  /**
   * The text as it was sent, shown unchanged on the payment page.
   */
  readonly price: string
  isPaid: boolean
}

/**
 * Amounts in yuan that bring twice the coins the first time a user buys them.
 */
const DOUBLED_AT_FIRST = [6, 30, 100]

/**
 * The form has no `action`, so the browser posts to the page's own address. A paid order shows a
 * message in its place.
 */
const payPage = ({ price, isPaid }: Order) => `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>示例支付</title>
<style>body{font:16px system-ui;text-align:center;padding:20vh 24px;background:#f4f4f6}b{display:block;font-size:40px;margin:12px}
button{width:100%;max-width:320px;height:48px;border:0;border-radius:12px;background:#07c160;color:#fff;font-size:17px}</style>
<p>示例支付页，不会产生真实扣款</p><b>¥${price}</b>
${isPaid ? '<p>支付成功，请返回澜汀</p>' : '<form method="post"><button id="pay">确认支付</button></form>'}</html>`

/** Buying copper coins. No real money is charged: the payment page is only an example. */
export default function addRecharge({ get, post, page, state }: Service) {
  const orders = new Map<string, Order>()
  const bought = new Set<string>()

  get('/api/recharge/status', () => ({ enabled: true, message: '' }))
  get('/pay/channels', () => ({ channels: ['WECHAT', { channel: 'ALIPAY' }] }))

  const doubledFor = (user: Person) => DOUBLED_AT_FIRST.filter((amount) => !bought.has(`${user.id} ${amount}`))
  // The amounts are sent as one text, not as an array: '[6, 30, 100]' at first, '[6, 100]' once 30
  // has been bought.
  get('/user/getUserBanlance', ({ user }) => ({
    banlance: String(user.purse.copper),
    doubleRechage: `[${doubledFor(user).join(', ')}]`,
  }))

  const orderFields = { price: 'text', body: 'text', vip_status: 'int', type: 'int', channel: 'text?' } as const
  post('/pay/getWxPay', { body: orderFields }, ({ user, body: { price }, context }) => {
    // Accepts 6 and 6.50 but not 6.5 or -6, since decimals must come in pairs. Zero fits the
    // pattern and is refused by the second check.
    if (!/^\d+(\.\d\d)?$/.test(price) || Number(price) <= 0) throw refuse(400, '充值金额无效')
    const number = `R${state.nextId()}`
    // Rounding is needed because 19.99 * 100 is slightly below 1999 in floating point.
    orders.set(number, { user, coins: Math.round(Number(price) * 100), price, isPaid: false })
    const url = new URL(`/pay/page/${number}`, context.req.url).href
    return { order_number: number, pay_type: 'H5', url }
  })
  post('/pay/checkPay', { body: { order_number: 'text' } }, ({ user, body }) => {
    const order = orders.get(body.order_number)
    // An unknown number gives undefined, which differs from the user as well, so both cases get
    // the same answer.
    if (order?.user !== user) throw refuse(404, '订单不存在')
    return order.isPaid ? 'success' : 'pending'
  })

  const take = (order: Order) => {
    // Posting the form again, for instance by reloading the page, must not credit the coins twice.
    if (order.isPaid) return
    const amount = order.coins / 100
    // Has to be read before the amount is added to `bought`, or it would never be doubled. A first
    // purchase of 30 yuan books 6000 coins, the next one 3000.
    const isDoubled = doubledFor(order.user).includes(amount)
    order.isPaid = true
    bought.add(`${order.user.id} ${amount}`)
    order.user.purse.book('copper', order.coins * (isDoubled ? 2 : 1), isDoubled ? '充值（首充双倍）' : '充值')
  }
  page('/pay/page/:number', ({ req }) => {
    const order = orders.get(req.param('number') ?? '')
    if (!order) return new Response('订单不存在', { status: 404 })
    // Paid before the page is built, so the answer to the form already shows the success.
    if (req.method === 'POST') take(order)
    return new Response(payPage(order), { headers: { 'content-type': 'text/html; charset=utf-8' } })
  })
}
