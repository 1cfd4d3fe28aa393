/*
 * Runs the orders of the phone's shop, from checkout to delivery. `buy` checks and creates orders,
 * and `pay` either charges the user and delivers at once, or sends a friend a request that
 * `decide` settles later. `deliver` books the sale and hands over a gift. Orders and the counts of
 * pieces given away are kept in memory, in one shared set for each world.
 */
import { refuse } from '../../http/answers'
import type { Occasion } from '../../words/answers'
import { daysBefore } from '../../world/daysBefore'
import { growCloser } from '../../world/intimacy'
import type { World } from '../../world/makeWorld'
import type { Friend, PhoneMessage } from '../../world/phone'
import type { Person } from '../../world/records'
import { agentWords } from '../agentWords'
import { rememberDeed } from '../deeds'
import { PRICING } from '../languageModels'
import { oneFor } from '../oneFor'
import { type Goods, isForSale, microShelf } from './microShelf'

export interface MicroOrder {
  id: string
  user: Person
  /**
   * The product on the shelf itself, not a copy: its `soldCount` grows with each delivery.
   */
  goods: Goods
  /** The product as it was ordered: sellers can change its price, name and content later. */
  ordered: Goods
  pieces: number
  /** The friend who pays. Undefined if the user pays. */
  payer?: Friend
  recipient?: Friend
  receiver: { receiverName: string; receiverPhone: string; shippingAddress: string }
  note: string
  /**
   * Stays at PENDING_PAYMENT while a friend is thinking; `logistics` tells whether a request is
   * open.
   */
  status: 'SUCCESS' | 'PENDING_PAYMENT'
  logistics: 'DELIVERED' | 'WAITING_PAYMENT' | 'PAYMENT_REQUESTED'
  createdAt: number
  deliveredAt?: number
  /** The request for payment, until the friend has decided. */
  request?: { card: NonNullable<PhoneMessage['card']>; decidesAt: number }
}

export const ENERGY_PER_REPLY = PRICING.simSingleTurnCost
/** How long a friend thinks about paying, in milliseconds. */
const THINKING = 4000
/** Friends don't pay for more expensive orders. */
const MOST_FRIENDS_PAY = 200

/**
 * With the type 'AGENT' the id is that of a friend. Any other type stands for the user.
 */
type Party = { payerType: string; payerId: string; paymentMessage?: string }
type Checkout = Party & MicroOrder['receiver'] & { recipientType: string; recipientId: string; buyerNote?: string }

/**
 * Uses the copy made when ordering, so a seller's new price doesn't change an open order. Three
 * pieces at 40 cost 120.
 */
export const priceOf = ({ ordered, pieces }: MicroOrder) => ordered.priceCoins * pieces
export const nameOf = ({ ordered, pieces }: MicroOrder) => (pieces > 1 ? `${ordered.name} ×${pieces}` : ordered.name)
export const pictureOf = ({ ordered }: MicroOrder) => ordered.pictures[0] ?? ''
/**
 * An empty remark falls through to the agent's name. Without a recipient, the user is the one who
 * receives the order.
 */
export const recipientOf = ({ recipient, user }: MicroOrder) => recipient?.remark || recipient?.agent.name || user.name

/** The gift's card in the chat with its recipient. */
const giftCard = ({ id, goods }: MicroOrder, friend: Friend, productName: string, buyerNote: string) => ({
  type: 'STORE_GIFT',
  orderId: id,
  productId: goods.id,
  productName,
  productImageUrl: goods.pictures[0] ?? '',
  recipientName: friend.remark || friend.agent.name,
  buyerNote,
})

/** What 晚风有信 has ordered before: two things for herself, a gift, and one that isn't paid yet. */
function samplePurchases(state: World, now: number): MicroOrder[] {
  const user = state.people.get('20001')
  const friendCalled = (name: string) => state.phone.friendsOf('20001').find(({ agent }) => agent.name === name)
  // Returns a list, so that a sample whose user or product doesn't exist simply vanishes when it
  // is spread below.
  const order = (name: string, createdAt: number, more: Partial<MicroOrder>): MicroOrder[] => {
    const goods = microShelf(state).goods.find((one) => one.name === name)
    if (!user || !goods) return []
    const receiver = {
      receiverName: user.name,
      receiverPhone: '13800000001',
      shippingAddress: '海棠路 7 号 三楼左手边',
    }
    // Only the unpaid sample brings its own status, so only paid ones get an entry in the ledger.
    if (!more.status) user.purse.remember('virtual', -goods.priceCoins, `购买「${name}」`, createdAt)
    const delivered = { status: 'SUCCESS', logistics: 'DELIVERED', deliveredAt: createdAt } as const
    const bought: MicroOrder = {
      ...{ id: state.nextId(), user, goods, ordered: { ...goods }, pieces: 1, receiver, note: '', createdAt },
      ...delivered,
      ...more,
    }
    const { recipient, note } = bought
    if (recipient) {
      rememberDeed(state, user.id, recipient.agent.id, { kind: 'gift', name, at: createdAt })
      const card = giftCard(bought, recipient, name, note)
      state.phone.saidBefore(recipient, { from: user.id, text: '', createdAt, card })
    }
    return [bought]
  }
  // `deliveredAt` is named here on purpose: it must overwrite the time that `order` fills in for
  // delivered samples.
  const unpaid = { status: 'PENDING_PAYMENT', logistics: 'WAITING_PAYMENT', deliveredAt: undefined } as const
  return [
    ...order('降噪头戴耳机', now - 5 * 3_600_000, unpaid),
    ...order('双人围巾', daysBefore(now, 2, '沈砚的围巾'), {
      recipient: friendCalled('沈砚'),
      note: '降温了，别又只穿一件。',
    }),
    ...order('案情笔记本', daysBefore(now, 9, '案情笔记本'), {}),
    ...order('双人围巾', daysBefore(now, 12, '双人围巾'), {}),
  ]
}

/** Manages the orders in the phone's shop: who pays for them, and what friends say who pay or receive something. */
function openPurchases(state: World, now: () => number) {
  const { phone } = state
  const speech = agentWords({ state, now })
  /** Newest first. */
  const orders = samplePurchases(state, now())
  const friendFor = (user: Person, type: string, id: string) =>
    type === 'AGENT' ? phone.friendOf(user.id, id) : undefined

  /** Lets a friend answer. This costs energy, so there is no answer if the user has too little. */
  const reply = (friend: Friend, user: Person, occasion: Occasion, before = '') => {
    if (user.purse.energy < ENERGY_PER_REPLY) return
    user.purse.pay('energy', ENERGY_PER_REPLY, '微聊回复')
    phone.say(friend, friend.agent.id, before + speech.say(user, friend.agent, friend.messages, { occasion }))
  }

  // Used both for gifts delivered straight to a friend and for things given away later. The card
  // is sent in the user's name.
  const showGift = (friend: Friend, order: MicroOrder, productName: string, buyerNote: string) => {
    growCloser(friend, '礼物', 20, now())
    rememberDeed(state, order.user.id, friend.agent.id, { kind: 'gift', name: order.goods.name, at: now() })
    phone.say(friend, order.user.id, '', giftCard(order, friend, productName, buyerNote))
  }

  // Doesn't check any payment: `pay` calls it after charging the user, and `decide` once a friend
  // has agreed.
  function deliver(order: MicroOrder) {
    const { goods, pieces, user, recipient } = order
    // The stock itself is never lowered; `mustHave` subtracts this count from it.
    goods.soldCount += pieces
    state.people.get(goods.sellerId)?.purse.book('virtual', priceOf(order), `售出「${nameOf(order)}」`)
    Object.assign(order, { status: 'SUCCESS', logistics: 'DELIVERED', deliveredAt: now() })
    // The seller may be an agent who is the user's friend. It thanks the user through `phone.say`
    // and not `reply`, so its words cost no energy.
    const seller = phone.friendsOf(user.id).find(({ agent }) => agent.id === goods.sellerId)
    // recipients and payers already say something
    if (seller && seller !== recipient && seller !== order.payer)
      phone.say(
        seller,
        seller.agent.id,
        `「${goods.name}」给你包好了。${speech.say(user, seller.agent, seller.messages, { occasion: 'sells' })}`,
      )
    if (!recipient) return
    showGift(recipient, order, nameOf(order), order.note)
    // A recipient who also pays speaks in `decide`, so that it doesn't answer twice.
    if (recipient !== order.payer) reply(recipient, user, 'gift', `「${goods.name}」收到了。`)
  }

  function decide(order: MicroOrder) {
    const { request, payer, user } = order
    if (!request || !payer) return
    // Cleared first, so that the timer and `ordersOf` can't settle the same request twice.
    order.request = undefined
    // The limit applies to the whole order: two pieces at 100 are paid, two at 120 are declined.
    // The product is checked again because it may have changed while the friend was thinking.
    const pays = priceOf(order) <= MOST_FRIENDS_PAY && isForSale(order.goods)
    request.card.paymentStatus = pays ? 'PAID' : 'DECLINED'
    if (pays) deliver(order)
    // the friend has refused, so the user must pay or ask somebody else
    else Object.assign(order, { payer: undefined, logistics: 'WAITING_PAYMENT' })
    // Comes after the delivery, so a friend who pays for its own gift speaks once the gift's card
    // is in the chat.
    reply(payer, user, pays ? 'pays' : 'saves')
  }
  // Settles each request whose time has come, whichever order set off the timer. Orders without a
  // request count as due at infinity, so they are skipped.
  const decideDue = () => {
    for (const order of orders) if ((order.request?.decidesAt ?? Infinity) <= now()) decide(order)
  }

  function mustHave(goods: Goods, pieces: number) {
    // Has to run before the status is read, so that a product whose review is over by now is seen
    // with its new status.
    microShelf(state).finishReviews(now())
    if (!Number.isInteger(pieces) || pieces < 1) throw refuse(400, '商品数量不正确', { wrong: `${pieces} pieces` })
    // its seller has taken it off the shelf, or changed it, so that it is being reviewed
    if (goods.status !== 'ACTIVE') throw refuse(400, `「${goods.name}」现在不出售`)
    // Products without a stock are unlimited. With a stock of 10 and 8 sold, 2 are left and an
    // order for 3 is refused.
    const left = (goods.stock ?? Infinity) - goods.soldCount
    if (left < pieces) throw refuse(400, `「${goods.name}」库存不足`)
  }

  function pay(order: MicroOrder, payer: Friend | undefined, message = '') {
    const { user } = order
    if (!payer) user.purse.pay('virtual', priceOf(order), `购买「${nameOf(order)}」`)
    order.payer = payer
    // When users pay for themselves, the order is delivered within the same call. The rest is for
    // friends, who get the message first and then the card.
    if (!payer) return deliver(order)
    const card = {
      type: 'STORE_PAYMENT_REQUEST',
      paymentRequestId: state.nextId(),
      orderId: order.id,
      productName: nameOf(order),
      productImageUrl: pictureOf(order),
      recipientName: recipientOf(order),
      amount: priceOf(order),
      paymentStatus: 'WAITING',
    }
    if (message) phone.say(payer, user.id, message)
    phone.say(payer, user.id, '', card)
    order.logistics = 'PAYMENT_REQUESTED'
    // The decision depends on this time, and the timer is just a trigger; `ordersOf` also looks
    // for due requests. `unref` lets the process exit without waiting for the timer.
    order.request = { card, decidesAt: now() + THINKING }
    setTimeout(decideDue, THINKING).unref()
  }

  /** Checks everything before the first order, so that either all items are ordered or none. */
  function buy(user: Person, lines: { goods: Goods; pieces: number }[], body: Checkout): MicroOrder[] {
    const payer = friendFor(user, body.payerType, body.payerId)
    const recipient = friendFor(user, body.recipientType, body.recipientId)
    for (const { goods, pieces } of lines) mustHave(goods, pieces)
    const total = lines.reduce((sum, { goods, pieces }) => sum + goods.priceCoins * pieces, 0)
    if (!payer) user.purse.mustHold('virtual', total)
    const agents = new Set([payer, recipient].filter(Boolean)).size
    // Payer and recipient each answer once per item, so two different friends and three items need
    // energy for six replies. A friend in both roles counts once, and without friends nothing is
    // needed.
    user.purse.mustHold('energy', agents * lines.length * ENERGY_PER_REPLY)
    const { receiverName, receiverPhone, shippingAddress, buyerNote = '', paymentMessage } = body
    return lines.map(({ goods, pieces }) => {
      const order: MicroOrder = {
        id: state.nextId(),
        user,
        goods,
        ordered: { ...goods },
        pieces,
        recipient,
        receiver: { receiverName, receiverPhone, shippingAddress },
        note: buyerNote,
        status: 'PENDING_PAYMENT',
        logistics: 'WAITING_PAYMENT',
        createdAt: now(),
      }
      // Listed before it is paid, because `decideDue` finds requests only through this list. New
      // orders go in front to keep the newest first.
      orders.unshift(order)
      pay(order, payer, paymentMessage)
      return order
    })
  }

  /** How many pieces of each order users have given away after buying them for themselves. */
  const given = new Map<MicroOrder, number>()
  // `pieces` stays as ordered, since prices and names are worked out from it.
  const countLeft = (order: MicroOrder) => order.pieces - (given.get(order) ?? 0)
  // What users hold themselves: delivered, not bought for a friend, and not yet given away
  // completely.
  const ownedBy = (user: Person) =>
    orders.filter((order) => order.user === user && !order.recipient && order.deliveredAt && countLeft(order) > 0)

  return {
    inventoryOf(user: Person) {
      const owned = ownedBy(user)
      // Adds up all orders of the same product: one with 3 pieces and one with 2, of which one was
      // given away, show a quantity of 4.
      return [...new Set(owned.map(({ goods }) => goods))].map((goods) => ({
        productId: goods.id,
        name: goods.name,
        imageUrl: goods.pictures[0] ?? '',
        quantity: owned.reduce((sum, order) => sum + (order.goods === goods ? countLeft(order) : 0), 0),
      }))
    },
    giveAway(user: Person, productId: string, friend: Friend, note: string) {
      // Orders are sorted from new to old, so the piece comes from the latest order that still has
      // one.
      const order = ownedBy(user).find(({ goods }) => goods.id === productId)
      if (!order) throw refuse(409, '这件商品已经送完了')
      given.set(order, (given.get(order) ?? 0) + 1)
      showGift(friend, order, order.goods.name, note)
      reply(friend, user, 'gift', `「${order.goods.name}」我收下了。`)
    },
    buy,
    /** Pays for an open order, or asks a friend to do it. */
    payAgain(order: MicroOrder, { payerType, payerId, paymentMessage }: Party) {
      // Checked again, because the product may have been sold out or withdrawn since it was
      // ordered.
      mustHave(order.goods, order.pieces)
      pay(order, friendFor(order.user, payerType, payerId), paymentMessage)
    },
    /** The paid orders of things that this user sells. */
    salesOf: (user: Person): MicroOrder[] =>
      orders.filter(({ goods, status }) => goods.sellerId === user.id && status === 'SUCCESS'),
    ordersOf(user: Person): MicroOrder[] {
      // Settles overdue requests first, so that the list shows their outcome.
      decideDue()
      return orders.filter((order) => order.user === user)
    },
  }
}

/**
 * `openPurchases` runs once for a world, on first use. Later calls get the same object, and the
 * clock they pass is ignored.
 */
export const microPurchases = oneFor(openPurchases)
