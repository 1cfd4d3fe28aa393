import { ApiException } from '@/core/api'
import { session } from '@/core/session'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import {
  awaitLanding,
  changeSurely,
  failUnclear,
  forSameUser,
  isLost,
  type OutboxEntry,
  outboxFor,
  setSurely,
} from '@/shared/outbox'
import { fetchOrders } from '../api'
import type { MicroParty, Pieces } from '../records/checkout'
import { canPayNow, type MicroOrder } from '../records/order'

const purchases = outboxFor('microStore', { endsWithRefusal: true })

export interface Purchase {
  /** "purchase", "cart", or the id of the open order that is paid for. */
  readonly place: string
  readonly pieces: Pieces
  readonly payer: MicroParty
  readonly recipientId: string
}

/**
 * Forms that were filled in but not paid for, by key. They open again with the same content, even at the next visit.
 */
export const unpaidForms = new Map<string, unknown>()

/**
 * Products that were put into the cart for a direct purchase and are still there because the payment failed, by id.
 * `before` is the quantity that the user had in the cart before.
 */
export const strandedPieces = new Map<string, { pieces: number; before: number }>()

session.onUserChange(() => {
  unpaidForms.clear()
  strandedPieces.clear()
})

export const formKey = (productIds: readonly string[]): string => productIds.join()
export const orderFormKey = (orderId: string): string => `order ${orderId}`

/** Whether the payment creates the order, instead of paying for an existing one. */
const isNewOrder = (place: string) => place === 'purchase' || place === 'cart'

const keyOf = ({ pieces, payer, recipientId }: Purchase) =>
  [[...pieces].map(([id, count]) => `${count}×${id}`).sort(), payer.partyType, payer.id, recipientId].join('\n')

/** Identifies the order that a payment has created, in case the answer gets lost. */
interface Traces {
  productIds: string[]
  /** Ids of earlier orders for the same products. */
  known: string[]
  since: number
}

const tracesOf = ({ details }: OutboxEntry) => details as unknown as Traces

/** Finds the order that was created or paid by a payment whose answer got lost. */
function findOutcome(place: string, { productIds, known, since }: Traces, orders: readonly MicroOrder[]) {
  const open = orders.find(({ id }) => id === place)
  if (open) return canPayNow(open) ? undefined : open
  const made = productIds.map((wanted) =>
    orders.find(
      ({ id, productId, createTime }) =>
        productId === wanted && !known.includes(id) && (createTime?.getTime() ?? 0) > since,
    ),
  )
  return made.includes(undefined) ? undefined : made[0]
}

/** Settles lost payments that have led to one of these orders. Returns the orders that were found. */
async function settle(orders: readonly MicroOrder[], isMeant: (entry: OutboxEntry) => boolean): Promise<MicroOrder[]> {
  await purchases.ready()
  const found: MicroOrder[] = []
  for (const entry of purchases.state.get()) {
    const made = isLost(entry) && isMeant(entry) ? findOutcome(entry.place, tracesOf(entry), orders) : undefined
    if (!made) continue
    found.push(made)
    await purchases.settle(entry.id)
    unpaidForms.delete(isNewOrder(entry.place) ? formKey(tracesOf(entry).productIds) : orderFormKey(entry.place))
  }
  return found
}

let openForms = 0

/**
 * While the user is paying, new orders don't settle lost payments. Otherwise the next tap on the same button would be a
 * new purchase instead of a repeat.
 */
export async function keepDoubts<T>(pay: () => Promise<T>): Promise<T> {
  openForms++
  try {
    return await pay()
  } finally {
    openForms--
  }
}

/**
 * Settles all lost payments that have led to one of these orders. From then on, buying the same products is a new
 * purchase, so the user must be told about the returned orders.
 */
export const settlePurchases = async (orders: readonly MicroOrder[]): Promise<MicroOrder[]> =>
  openForms > 0 ? [] : settle(orders, () => true)

/** Whether there are payments of an earlier visit whose answer got lost. */
export async function hasDoubts(): Promise<boolean> {
  await purchases.ready()
  return purchases.state.get().some(isLost)
}

/** Finds earlier payments for these products that have no clear answer yet. */
async function findDoubts({ place, pieces }: Purchase): Promise<OutboxEntry[]> {
  await purchases.ready()
  return purchases.state.get().filter((entry) => {
    const isSamePlace = entry.place === place || (isNewOrder(entry.place) && isNewOrder(place))
    return isSamePlace && entry.state !== 'refused' && tracesOf(entry).productIds.some((id) => pieces.has(id))
  })
}

/** Whether an entry is the same purchase. It is then sent again with the same id, so that it is paid only once. */
const isRepeat = (purchase: Purchase) => (entry: OutboxEntry) =>
  entry.place === purchase.place && entry.key === keyOf(purchase)

export const isRepeated = async (purchase: Purchase): Promise<boolean> =>
  (await findDoubts(purchase)).some(isRepeat(purchase))

/**
 * After a lost answer, the user may try again with another payer or recipient. Returns the order that the earlier
 * attempt has made after all. Throws while its outcome is unknown.
 */
export async function findEarlierOrder(purchase: Purchase): Promise<MicroOrder | undefined> {
  const doubts = await findDoubts(purchase)
  if (doubts.some(({ state }) => state === 'sending')) throw new ApiException('上一次付款还没有结果，请稍后再试')
  if (doubts.every(isRepeat(purchase))) return undefined
  const ids = doubts.map(({ id }) => id)
  const look = async () => (await settle(await fetchOrders().catch(failUnclear), ({ id }) => ids.includes(id)))[0]
  const made = (await look()) ?? (await awaitLanding(doubts).then(look))
  if (made) return made
  // the earlier attempts never arrived: settle them, or the new order would be taken for theirs
  for (const entry of doubts) if (!isRepeat(purchase)(entry)) await purchases.settle(entry.id)
  return undefined
}

/**
 * Pays only once, however often it is called: the same products for the same people are a repeat until the service has
 * answered. If the answer gets lost, it looks for the new order and returns that.
 */
export async function payOnce<T>(
  purchase: Purchase,
  before: readonly MicroOrder[],
  send: (requestId: string) => Promise<T>,
): Promise<T | MicroOrder> {
  const { place, pieces } = purchase
  const key = keyOf(purchase)
  const productIds = [...pieces.keys()]
  const sentBefore = (await findDoubts(purchase)).find(isRepeat(purchase))
  const traces = (sentBefore && tracesOf(sentBefore)) ?? {
    productIds,
    known: before.filter(({ productId }) => productIds.includes(productId)).map(({ id }) => id),
    since: serviceTime() - CLOCK_ERROR_MS,
  }
  return changeSurely(
    () => forSameUser(purchases.send({ place, key, details: { ...traces } }, ({ id }) => setSurely(() => send(id)))),
    async () => (await settle(await fetchOrders(), isRepeat(purchase)))[0],
  )
}
