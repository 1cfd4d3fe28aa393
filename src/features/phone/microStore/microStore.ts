import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { microWallet } from '@/shared/microWallet'
import { showToast } from '@/ui/feedback'
import { fetchProducts, fetchStoreHome } from './api'
import { createBusy, createGate } from './busy'
import { createCart } from './cart/cart'
import { type CheckoutDialogs, createCheckout } from './checkout/checkout'
import { createMyShop, type MyShopDialogs } from './myShop/myShop'
import { createOrders } from './orders/orders'
import type { MicroStoreHome } from './records/home'
import type { MicroOrder } from './records/order'
import type { MicroProduct, MicroProductActionRequest } from './records/product'

export type StoreTab = 'browse' | 'cart' | 'shop' | 'orders'

export interface StoreDialogs extends CheckoutDialogs, MyShopDialogs {
  /** Resolves to true if the user wants to choose a payment for it again. */
  showOrder(order: MicroOrder): Promise<boolean>
  /** Shows the main facts about a product in a sheet. Resolves to what the user wants to do with it. */
  peekAt(product: MicroProduct): Promise<MicroProductActionRequest | undefined>
}

/** The state of the store's main page. It also makes the purchases for the pages that are opened from there. */
export function createMicroStore(page: Pick<Page, 'alive'>, dialogs: StoreDialogs) {
  const home = asyncHolder<MicroStoreHome>(fetchStoreHome)
  const busy = createBusy()
  const tab = stateHolder<StoreTab>('browse')
  /** The sheet's code is loaded first: a second tap meanwhile must not open a second sheet. */
  const peek = createGate()

  /** All products. The home contains their first page, so the list is renewed whenever the home is loaded. */
  const products = pagedHolder({
    async load(page: number) {
      const first = home.state.get().value
      return page === 0 && first ? { items: first.products, hasMore: first.productsHasMore } : fetchProducts(page)
    },
    keyOf: ({ id }: MicroProduct) => id,
  })
  let shown: MicroStoreHome | undefined
  home.state.watch(({ value }) => {
    if (!value || value === shown) return
    shown = value
    microWallet.set(value.wallet)
    void products.renew()
  })

  const cart = createCart(busy)
  const orders = createOrders(page, dialogs.showOrder)
  const checkout = createCheckout({
    page,
    busy,
    cart,
    orders,
    dialogs,
    async readBalance(price = 0) {
      await home.ensure()
      // the balance may be outdated: load it again before telling the user that it is too low
      if ((home.state.get().value?.wallet.coinBalance ?? price) < price) await home.refresh()
      const { value, error } = home.state.get()
      if (!value) throw error
      return value.wallet.coinBalance
    },
    renewHome: () => void home.refresh(),
    showTab: tab.set,
  })

  const myShop = createMyShop({ page, busy, home, dialogs, openOrder: checkout.openOrder })

  const buyNow = (product: MicroProduct, pieces = 1, isGift = false) =>
    checkout.start([product], pieces < 2 ? new Map() : new Map([[product.id, pieces]]), { isGift })

  /** Carries out what the user has chosen on a product's page. */
  async function perform(request: MicroProductActionRequest | undefined) {
    if (!request || !page.alive) return
    const { action, product, quantity } = request
    if (action === 'addToCart') await cart.add(product, quantity)
    else await buyNow(product, quantity, action === 'giftToAgent')
  }

  return {
    home,
    busy: busy.state,
    products,
    cart,
    orders,
    checkout,
    myShop,
    tab: tab as Watchable<StoreTab>,
    showTab: tab.set as (next: StoreTab) => void,
    buyNow,
    perform,

    selectTab(next: StoreTab) {
      if (next === tab.get() || busy.state.get()) return
      haptic()
      tab.set(next)
      // reviews end and goods are sold without the seller
      if (next === 'shop') void home.renewQuietly()
    },

    peekAt: async (product: MicroProduct) => perform(await peek(() => dialogs.peekAt(product))),

    async checkoutTicked() {
      const { products, pieces } = cart.chosen()
      if (products.length > 0) await checkout.start(products, pieces, { fromCart: true })
      else showToast('请先选择要结算的商品')
    },

    /**
     * Called when the user returns from the wallet. They may have bought something there, as it can open another store.
     */
    renew() {
      void home.refresh()
      for (const list of [cart.lines, orders.list]) if (list.state.get().items.length > 0) void list.refresh()
    },

    async refresh() {
      await home.refresh()
      if (tab.get() === 'cart') await cart.lines.refresh()
      if (tab.get() === 'orders') await orders.list.refresh()
    },
  }
}

export type MicroStore = ReturnType<typeof createMicroStore>
