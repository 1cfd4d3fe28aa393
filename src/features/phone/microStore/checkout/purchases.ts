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
 * What was filled in and not paid for, by what it was for: it stands there again, also at the next visit. The next user
 * finds nothing.
 */
export const unpaidForms = new Map<string, unknown>()

/**
 * Pieces that were only to pass through the cart, and lie there since their payment failed, by product: with how many
 * the user had laid there before.
 */
export const strandedPieces = new Map<string, { pieces: number; before: number }>()

session.onUserChange(() => {
  unpaidForms.clear()
  strandedPieces.clear()
})

export const formKey = (productIds: readonly string[]): string => productIds.join()
export const orderFormKey = (orderId: string): string => `order ${orderId}`

/** Goods that become an order with their payment, unlike an order that is there already. */
const isNewOrder = (place: string) => place === 'purchase' || place === 'cart'

const keyOf = ({ pieces, payer, recipientId }: Purchase) =>
  [[...pieces].map(([id, count]) => `${count}×${id}`).sort(), payer.partyType, payer.id, recipientId].join('\n')

/** By what an order is known as the one that was sent for. */
interface Traces {
  productIds: string[]
  /** Orders of these goods that were there before. */
  known: string[]
  since: number
}

const tracesOf = ({ details }: OutboxEntry) => details as unknown as Traces

/** The order that came of a purchase whose answer got lost. */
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

/** Ends the doubt about those that have become one of these orders, and answers these. */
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
 * While somebody is about to pay, what is in doubt stays so, whatever orders come in: the next tap on the same button is
 * a repeat then, and not a new purchase.
 */
export async function keepDoubts<T>(pay: () => Promise<T>): Promise<T> {
  openForms++
  try {
    return await pay()
  } finally {
    openForms--
  }
}

/** Whatever these orders hold is no longer in doubt, and the same goods once more a new purchase: tell those it answers. */
export const settlePurchases = async (orders: readonly MicroOrder[]): Promise<MicroOrder[]> =>
  openForms > 0 ? [] : settle(orders, () => true)

/** Whether the service owes an answer to something that was paid for at an earlier visit. */
export async function hasDoubts(): Promise<boolean> {
  await purchases.ready()
  return purchases.state.get().some(isLost)
}

/** What was sent for these goods, and nobody has heard what came of it. */
async function findDoubts({ place, pieces }: Purchase): Promise<OutboxEntry[]> {
  await purchases.ready()
  return purchases.state.get().filter((entry) => {
    const isSamePlace = entry.place === place || (isNewOrder(entry.place) && isNewOrder(place))
    return isSamePlace && entry.state !== 'refused' && tracesOf(entry).productIds.some((id) => pieces.has(id))
  })
}

/** The very same thing: it goes out under its old id, and is never paid twice. */
const isRepeat = (purchase: Purchase) => (entry: OutboxEntry) =>
  entry.place === purchase.place && entry.key === keyOf(purchase)

export const isRepeated = async (purchase: Purchase): Promise<boolean> =>
  (await findDoubts(purchase)).some(isRepeat(purchase))

/**
 * Whoever never heard how a payment ended tries again, maybe in another way: with another payer, or for somebody else.
 * Answers the order that the earlier try has made after all. Fails while nobody can tell.
 */
export async function findEarlierOrder(purchase: Purchase): Promise<MicroOrder | undefined> {
  const doubts = await findDoubts(purchase)
  if (doubts.some(({ state }) => state === 'sending')) throw new ApiException('上一次付款还没有结果，请稍后再试')
  if (doubts.every(isRepeat(purchase))) return undefined
  const ids = doubts.map(({ id }) => id)
  const look = async () => (await settle(await fetchOrders().catch(failUnclear), ({ id }) => ids.includes(id)))[0]
  const made = (await look()) ?? (await awaitLanding(doubts).then(look))
  if (made) return made
  // they never arrived, and what is bought now would look like their outcome
  for (const entry of doubts) if (!isRepeat(purchase)(entry)) await purchases.settle(entry.id)
  return undefined
}

/**
 * Pays for goods once, however often it is sent: the same goods for the same people are a repeat until the service has
 * answered. When it doesn't answer, the orders tell; then this answers the one that was made.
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
