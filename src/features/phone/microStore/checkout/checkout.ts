import { ApiException } from '@/core/api'
import { type Page, rememberUserPage } from '@/core/router'
import { isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import {
  checkoutCart,
  fetchAddresses,
  fetchCart,
  fetchCheckoutOptions,
  findProduct,
  payOrder,
  purchaseProduct,
  saveAddress,
} from '../api'
import type { Busy } from '../busy'
import type { Cart } from '../cart/cart'
import type { Orders } from '../orders/orders'
import {
  isAgentParty,
  type MicroAddress,
  type MicroCheckoutOptions,
  type MicroCheckoutRequest,
  type MicroPaymentChoice,
  matchesAddress,
  type Pieces,
} from '../records/checkout'
import { canPayNow, type MicroOrder } from '../records/order'
import { isSelectable, type MicroProduct } from '../records/product'
import { createPaying, type FilledIn, type Outcome, type PayingDialogs } from './paying'
import {
  findEarlierOrder,
  formKey,
  isRepeated,
  orderFormKey,
  type Purchase,
  payOnce,
  strandedPieces,
} from './purchases'

interface Offer<C> extends FilledIn<C> {
  readonly options: MicroCheckoutOptions
  /** In virtual coins. */
  readonly balance: number
}

export interface CheckoutOffer extends Offer<MicroCheckoutRequest> {
  readonly products: readonly MicroProduct[]
  /** Products without an entry are bought once. */
  readonly pieces: Pieces
  readonly addresses: readonly MicroAddress[]
  /** Whether the form opens with a friend as the recipient. */
  readonly isGift: boolean
}

export interface PaymentOffer extends Offer<MicroPaymentChoice> {
  readonly order: MicroOrder
}

export interface CheckoutDialogs extends PayingDialogs {
  askCheckout(offer: CheckoutOffer): Promise<MicroCheckoutRequest | undefined>
  askPayment(offer: PaymentOffer): Promise<MicroPaymentChoice | undefined>
}

interface CheckoutInputs {
  page: Pick<Page, 'alive'>
  busy: Busy
  cart: Cart
  orders: Orders
  dialogs: CheckoutDialogs
  /** Waits until the store's home is loaded. Loads it again if the balance is lower than `price`. */
  readBalance(price?: number): Promise<number>
  renewHome(): void
  showTab(tab: 'cart' | 'orders'): void
}

const countOf = (pieces: Pieces) => [...pieces.values()].reduce((sum, count) => sum + count, 0)

const priceOf = (products: readonly MicroProduct[], pieces: Pieces) =>
  products.reduce((sum, { id, priceCoins }) => sum + priceCoins * (pieces.get(id) ?? 1), 0)

/**
 * Saves the address of a purchase if it is new. Returns all known addresses. If they couldn't be loaded, nothing is
 * saved, because every address would look new.
 */
function rememberAddress(request: MicroCheckoutRequest, saved: readonly MicroAddress[] | undefined) {
  const shippingAddress = request.shippingAddress.trim()
  if (isAgentParty(request.recipient)) return saved
  if (!saved || shippingAddress.length < 5 || saved.some((address) => matchesAddress(address, request))) return saved
  const address = {
    receiverName: request.receiverName.trim(),
    receiverPhone: request.receiverPhone.trim(),
    shippingAddress,
    isDefault: saved.length === 0,
  }
  // no need to report a failure: the next checkout tries again
  saveAddress(address).catch(console.debug)
  return [...saved, { ...address, id: '' }]
}

/** Buys products, directly or from the cart, and pays for open orders. */
export function createCheckout({ page, busy, cart, orders, dialogs, readBalance, renewHome, showTab }: CheckoutInputs) {
  const renew = () => {
    renewHome()
    void orders.list.refresh()
  }
  const paying = createPaying({ page, busy, dialogs, renew })
  const seenOrders = () => orders.list.state.get().items

  /** Calls `pay`, unless an earlier attempt whose answer got lost has already bought the products. */
  async function payUnlessPaid(purchase: Purchase, pay: () => Promise<Outcome>): Promise<Outcome> {
    const made = await findEarlierOrder(purchase)
    if (!made) return pay()
    return { words: `上次的「${made.productName}」已经买下，这次没有再付款`, show: () => openOrder(made) }
  }

  async function buyOne({ id: productId }: MicroProduct, request: MicroCheckoutRequest) {
    const { payer, recipient } = request
    const purchase = { place: 'purchase', pieces: new Map([[productId, 1]]), payer, recipientId: recipient.id }
    const buy = (requestId: string) => purchaseProduct(productId, request, requestId)
    return payUnlessPaid(purchase, async () => {
      const order = await payOnce(purchase, seenOrders(), buy)
      return paying.outcomeFor(payer, '购买成功，礼物已送达', '代付请求已发送给 ', () => order && openOrder(order))
    })
  }

  /**
   * The service sells several pieces of a product only from the cart. For a direct purchase, the product is put there
   * first (`passing`), and stays there if the payment fails. If the user already had some of it in the cart (`before`),
   * that quantity is restored after the purchase or a refusal.
   */
  async function buyCart(pieces: Pieces, request: MicroCheckoutRequest, passing?: { id: string; before: number }) {
    const { payer, recipient } = request
    const purchase = { place: 'cart', pieces, payer, recipientId: recipient.id }
    await cart.finishChanges()
    const bringBack = async () => {
      if (!passing?.before) return
      await cart.put(passing.id, passing.before)
      strandedPieces.delete(passing.id)
    }
    return payUnlessPaid(purchase, async () => {
      // a repeated payment may have succeeded the first time: the product would then stay in the cart
      if (passing && !(await isRepeated(purchase))) {
        const count = countOf(pieces)
        strandedPieces.set(passing.id, { pieces: count, before: passing.before })
        await cart.put(passing.id, count)
      }
      try {
        await payOnce(purchase, seenOrders(), (requestId) => checkoutCart(pieces, request, requestId))
      } catch (error) {
        if (isRefusal(error)) await bringBack().catch(console.debug)
        if (passing && page.alive) showTab('cart')
        void cart.lines.refresh()
        throw error
      }
      cart.untickAll()
      if (passing) strandedPieces.delete(passing.id)
      await bringBack().catch(console.debug)
      void cart.lines.refresh()
      const count = countOf(pieces)
      return paying.outcomeFor(payer, `${count} 件商品购买成功，均已送达`, `${count} 件商品的代付请求已发送给 `, () => {
        // a filter that was set earlier could hide the new orders
        orders.filter.set('ALL')
        showTab('orders')
      })
    })
  }

  const preparing = new Set<string>()

  /**
   * Loads what a form needs, after running payments have ended. Returns undefined if the user has left meanwhile, or if
   * loading fails, which is reported.
   */
  async function prepare<T>(key: string, load: () => Promise<T>, fallback: string): Promise<T | undefined> {
    // ignore a second tap
    if (preparing.has(key)) return
    preparing.add(key)
    paying.begin()
    const isThere = rememberUserPage()
    try {
      const found = await busy.run(load)
      return isThere() ? found : undefined
    } catch (error) {
      if (page.alive) tellFailure(error, fallback, showToast)
    } finally {
      preparing.delete(key)
    }
  }

  async function start(
    products: readonly MicroProduct[],
    pieces: Pieces,
    { fromCart = false, isGift = false } = {},
  ): Promise<void> {
    const [product] = products
    if (!product) return
    if (!products.every(isSelectable)) return showToast('所选商品中有已下架或售罄商品，请刷新购物车')
    const { id, name } = product
    const price = priceOf(products, pieces)
    const isPassing = !fromCart && countOf(pieces) > 1
    async function countBefore() {
      if (!isPassing) return 0
      const lying = await cart.countPieces(id).catch(() => 0)
      const stranded = strandedPieces.get(id)
      return stranded?.pieces === lying ? stranded.before : lying
    }
    const key = formKey(products.map((one) => one.id))
    const found = await prepare(
      key,
      () =>
        Promise.all([
          fetchCheckoutOptions(),
          fetchAddresses().catch(() => undefined),
          countBefore(),
          readBalance(price),
        ]),
      '结算信息加载失败',
    )
    if (!found) return
    const [options, , before] = found
    let addresses: readonly MicroAddress[] | undefined = found[1]
    let shown = products
    /** The service takes the newest price, but sellers can change theirs while the form is open. */
    async function checkPrice() {
      const newest = fromCart ? await fetchCart() : [await findProduct(id, name)]
      const now = shown.map((one) => newest.find((other) => other?.id === one.id) ?? one)
      const isDearer = priceOf(now, pieces) > priceOf(shown, pieces)
      shown = now
      if (isDearer) throw new ApiException(`价格变了，现在共 ${priceOf(now, pieces)} 虚拟币`)
    }
    await paying.askAndPay<MicroCheckoutRequest>({
      key,
      what: products.length > 1 ? `${product.name}等 ${products.length} 件商品` : product.name,
      fallback: fromCart ? '购物车结算失败' : '购买失败',
      ask: async (before) => {
        const balance = await readBalance()
        return dialogs.askCheckout({
          ...before,
          products: shown,
          pieces,
          options,
          addresses: addresses ?? [],
          balance,
          isGift,
        })
      },
      async pay(request) {
        addresses = rememberAddress(request, addresses)
        await checkPrice()
        if (isPassing) return buyCart(pieces, request, { id, before })
        return fromCart ? buyCart(pieces, request) : buyOne(product, request)
      },
    })
  }

  async function payOpen(order: MicroOrder): Promise<void> {
    if (!canPayNow(order)) return
    // a friend can pay for the order even if the balance can't be loaded
    const readOwnBalance = (price?: number) => readBalance(price).catch(() => 0)
    const load = () => Promise.all([fetchCheckoutOptions(), readOwnBalance(order.priceCoins)])
    const key = orderFormKey(order.id)
    const found = await prepare(key, load, '付款失败')
    if (!found) return
    const [options] = found
    await paying.askAndPay<MicroPaymentChoice>({
      key,
      what: order.productName,
      fallback: '付款失败',
      ask: async (before) => dialogs.askPayment({ ...before, order, options, balance: await readOwnBalance() }),
      async pay(choice) {
        const { payer } = choice
        const pieces = new Map([[order.productId, 1]])
        const purchase = { place: order.id, pieces, payer, recipientId: order.recipientId }
        const pay = (requestId: string) => payOrder(order.id, choice, requestId)
        return payUnlessPaid(purchase, async () => {
          const paid = await payOnce(purchase, seenOrders(), pay)
          const show = () => openOrder(paid ?? order)
          return paying.outcomeFor(payer, '付款成功，礼物已送达', '代付请求已发送给 ', show)
        })
      },
    })
  }

  /** Shows an order. If it is unpaid, the user can pay for it from there. */
  async function openOrder(order: MicroOrder): Promise<void> {
    const open = await orders.open(order)
    if (open) await payOpen(open)
  }

  return { start, payOpen, openOrder }
}
