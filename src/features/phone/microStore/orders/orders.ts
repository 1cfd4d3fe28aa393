import { stateHolder } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { type Page, rememberUserPage } from '@/core/router'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchOrder, fetchOrders } from '../api'
import { createGate } from '../busy'
import { hasDoubts, settlePurchases } from '../checkout/purchases'
import type { MicroOrder, OrderFilter } from '../records/order'

/**
 * The user's orders, also those that a friend was asked to pay. `showDetail` resolves to true if the user wants to
 * choose a payment again.
 */
export function createOrders(page: Pick<Page, 'alive'>, showDetail: (order: MicroOrder) => Promise<boolean>) {
  /** Tells the user about lost payments that have succeeded after all. */
  async function clearDoubts(orders: readonly MicroOrder[]) {
    // the next visit checks again
    if (!page.alive) return
    const [made] = await settlePurchases(orders)
    if (made) showToast(`上次的「${made.productName}」已经买下，可在“已购买”中查看`, { long: true })
  }

  const list = pagedHolder({
    async load() {
      const items = await fetchOrders()
      await clearDoubts(items)
      return { items, hasMore: false, total: items.length }
    },
    keyOf: ({ id }) => id,
  })
  const filter = stateHolder<OrderFilter>('ALL')
  const openOnce = createGate()

  return {
    list,
    filter,

    /** Checks for lost payments of an earlier visit. */
    async clearUp(): Promise<void> {
      if (await hasDoubts()) await clearDoubts(await fetchOrders().catch(() => []))
    },

    /** Shows an order in its current state. Returns it if the user wants to choose a payment again. */
    open: (order: MicroOrder): Promise<MicroOrder | undefined> =>
      openOnce(async () => {
        const isThere = rememberUserPage()
        const newest = await fetchOrder(order.id).catch((error) => {
          // older orders can't have changed, so the known record is good enough
          if (order.enhancedCheckout && page.alive) tellFailure(error, '订单详情加载失败', showToast)
          return order
        })
        // a friend may have paid meanwhile: update the order's card as well
        await list.edit((all) => all.map((one) => (one.id === newest.id ? newest : one)))
        if (!page.alive || !isThere()) return undefined
        return (await showDetail(newest)) && page.alive ? newest : undefined
      }),
  }
}

export type Orders = ReturnType<typeof createOrders>
