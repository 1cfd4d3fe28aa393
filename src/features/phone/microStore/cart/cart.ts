import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { removeSurely, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchCart, putIntoCart, removeFromCart } from '../api'
import { type Busy, createGate } from '../busy'
import type { Pieces } from '../records/checkout'
import { isSelectable, type MicroProduct, mostPieces, refusalOf } from '../records/product'

/** The service accepts at most this many products in one payment. */
export const MOST_TICKED = 20

const tellLimit = () => showToast(`单次最多结算 ${MOST_TICKED} 件商品`)

/** The ids that "全选" ticks. */
export const tickable = (lines: readonly MicroProduct[]): string[] =>
  lines
    .filter(isSelectable)
    .slice(0, MOST_TICKED)
    .map(({ id }) => id)

/** How many pieces of a line are bought: not more than are left, as some may have been sold meanwhile. */
export const piecesOf = (line: MicroProduct, changing: Pieces): number =>
  Math.min(changing.get(line.id) ?? line.cartQuantity, mostPieces(line))

export function createCart(busy: Busy) {
  const list = pagedHolder({
    async load() {
      const items = await fetchCart()
      return { items, hasMore: false, total: items.length }
    },
    keyOf: ({ id }: MicroProduct) => id,
  })
  const ticked = stateHolder<ReadonlySet<string>>(new Set())
  /** Quantities that the service hasn't confirmed yet, by product id. */
  const changing = stateHolder<Pieces>(new Map())

  /**
   * When the cart is loaded again, products that can no longer be bought are unticked. Other changes keep the ticks.
   */
  const thenCheckTicks = (load: () => Promise<void>) => async () => {
    await load()
    const buyable = new Set(
      list.state
        .get()
        .items.filter(isSelectable)
        .map(({ id }) => id),
    )
    ticked.set((ids) => new Set([...ids].filter((id) => buyable.has(id))))
  }
  const lines = { ...list, refresh: thenCheckTicks(list.refresh), ensure: thenCheckTicks(list.ensure) }

  const setChanging = (id: string, pieces: number | undefined) =>
    changing.set((all) => {
      const next = new Map(all)
      if (pieces === undefined) next.delete(id)
      else next.set(id, pieces)
      return next
    })

  /** Lines whose quantity is being sent, by product id. */
  const sending = new Map<string, Promise<void>>()

  /** Sends one request at a time for each line, so that the newest quantity also arrives last. */
  async function sendPieces(id: string) {
    const readWanted = () => changing.get().get(id)
    try {
      for (let wanted = readWanted(), sent: number | undefined; wanted !== undefined && wanted !== sent; ) {
        const cartQuantity = wanted
        await setSurely(() => putIntoCart(id, cartQuantity, '数量调整失败'))
        await list.edit((all) => all.map((line) => (line.id === id ? { ...line, cartQuantity } : line)))
        sent = wanted
        wanted = readWanted()
      }
    } catch (error) {
      tellFailure(error, '数量调整失败', showToast)
      // the stock may have changed
      void list.renew()
    }
    setChanging(id, undefined)
    sending.delete(id)
  }

  /** Sets the quantity of a product in the cart. */
  async function put(productId: string, pieces: number): Promise<void> {
    const cart = await setSurely(() => putIntoCart(productId, pieces))
    await list.edit(() => cart)
  }

  /** Returns the quantity of a product in the cart, which is loaded if necessary. */
  async function countPieces(productId: string): Promise<number> {
    await sending.get(productId)
    const { items, loading, error } = list.state.get()
    const lines = loading || error ? await fetchCart() : items
    return lines.find(({ id }) => id === productId)?.cartQuantity ?? 0
  }

  const removeOnce = removeSurely(async (id) => {
    const cart = await removeFromCart(id)
    await list.edit(() => cart)
  })

  /** After a removal the next line moves up: a second tap must not remove that as well. */
  const removeOne = createGate()

  return {
    lines,
    ticked: ticked as Watchable<ReadonlySet<string>>,
    changing: changing as Watchable<Pieces>,

    toggle(product: MicroProduct) {
      if (!isSelectable(product)) return
      const ids = new Set(ticked.get())
      if (!ids.delete(product.id)) {
        if (ids.size >= MOST_TICKED) return tellLimit()
        ids.add(product.id)
      }
      ticked.set(ids)
    },

    toggleAll() {
      const { items } = list.state.get()
      const all = tickable(items)
      const isFull = all.length > 0 && all.every((id) => ticked.get().has(id))
      ticked.set(new Set(isFull ? [] : all))
      if (items.filter(isSelectable).length > MOST_TICKED) tellLimit()
    },

    untickAll: () => ticked.set(new Set()),

    setPieces(product: MicroProduct, pieces: number) {
      const { id } = product
      if (pieces === piecesOf(product, changing.get())) return
      setChanging(id, pieces)
      if (!sending.has(id)) sending.set(id, sendPieces(id))
    },

    /**
     * Waits for quantities that are still being sent. If they arrived after the payment, the products would be in the
     * cart again.
     */
    finishChanges: async () => void (await Promise.all(sending.values())),

    put,
    countPieces,

    /** Adds to the quantity that is already in the cart. */
    async add(product: MicroProduct, pieces: number) {
      const refusal = refusalOf(product)
      if (refusal) return showToast(refusal)
      // the user is already back from the product's page, and an earlier product may still be on its way into the cart
      await busy.run(async () => {
        try {
          const before = await countPieces(product.id)
          const added = Math.min(pieces, mostPieces(product) - before)
          if (added < 1) return showToast(`购物车里已有 ${before} 件，不能再多了`)
          await put(product.id, before + added)
          showToast(pieces < 2 ? '已加入购物车' : `已加入购物车 · ${added} 件`)
        } catch (error) {
          tellFailure(error, '加入购物车失败', showToast)
        }
      })
    },

    remove: ({ id }: MicroProduct) =>
      removeOne(() =>
        busy.run(async () => {
          try {
            // a quantity that arrives after the removal would bring the line back
            setChanging(id, undefined)
            await sending.get(id)
            await removeOnce(id)
            await list.edit((all) => all.filter((line) => line.id !== id))
            ticked.set((ids) => new Set([...ids].filter((one) => one !== id)))
          } catch (error) {
            tellFailure(error, '移出购物车失败', showToast)
          }
        }),
      ),

    /** The ticked products in the order of the cart, with their quantities. */
    chosen(): { products: MicroProduct[]; pieces: Pieces } {
      const products = list.state.get().items.filter(({ id }) => ticked.get().has(id))
      return { products, pieces: new Map(products.map((line) => [line.id, piecesOf(line, changing.get())])) }
    },
  }
}

export type Cart = ReturnType<typeof createCart>
