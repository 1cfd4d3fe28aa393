/*
 * Takes orders from checkout to payment and describes them for buyers and sellers. Single
 * purchases and cart checkouts both end in `purchases.buy`, and an order still waiting for payment
 * can be paid later through `payAgain`. These three run inside `once` under the request's id,
 * while the description is made outside it, from the order as it stands at that moment. Delivery
 * has no process of its own here: events, tracking number and delivered content are worked out
 * from `deliveredAt` on each read. Addresses are kept in memory per user.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import {
  ENERGY_PER_REPLY,
  type MicroOrder,
  microPurchases,
  nameOf,
  pictureOf,
  priceOf,
  recipientOf,
} from '../../shared/phone/microPurchases'
import { microShelf } from '../../shared/phone/microShelf'
import { phoneNumberOf } from '../../world/phone'
import type { Person } from '../../world/records'

interface Address {
  id: string
  receiverName: string
  receiverPhone: string
  shippingAddress: string
  isDefault: boolean
}

/**
 * Needed for each payment. A later payment sends just these fields, since the receiver was settled
 * when the order was made.
 */
const PAYER = {
  requestId: 'text',
  checkoutVersion: 'int',
  payerType: 'text',
  payerId: 'id',
  paymentMessage: 'text?',
} as const
const CHECKOUT = {
  ...PAYER,
  recipientType: 'text',
  recipientId: 'id',
  receiverName: 'text',
  receiverPhone: 'text',
  shippingAddress: 'text',
  buyerNote: 'text?',
} as const

/** Orders in the phone's shop. The user pays, or asks a friend to do it. Gifts appear in the friend's chat. */
export default function addMicroOrders({ get, post, state, now }: Service) {
  const once = answerOnce()
  const shelf = microShelf(state)
  const { phone } = state
  const purchases = microPurchases(state, now)
  const addresses = new Map<string, Address[]>()
  function describe(order: MicroOrder) {
    const { id, user, goods, ordered, payer, recipient, createdAt, deliveredAt } = order
    // An order has one event until `deliveredAt` is set, and then three. The last two share that
    // time, so pickup and arrival show the same moment.
    const events = [
      { id: `${id}-1`, title: '订单已创建', description: '等待付款', eventTime: writeChinaTime(createdAt) },
      ...(deliveredAt
        ? [
            {
              id: `${id}-2`,
              title: '澜汀速运已揽收',
              description: '小船正在过桥',
              eventTime: writeChinaTime(deliveredAt),
            },
            {
              id: `${id}-3`,
              title: '已送达',
              description: `${recipientOf(order)} 已签收`,
              eventTime: writeChinaTime(deliveredAt),
            },
          ]
        : []),
    ]
    // The delivered content is shown just for a delivered order that the buyer keeps; with a
    // recipient it stays empty. An order with id 42 has an empty tracking number before delivery
    // and `LT42` after it. A payer or recipient that is missing means the user.
    return {
      id,
      productId: goods.id,
      ...shelf.describeSeller(goods.sellerId, user),
      buyerName: user.name,
      productName: nameOf(order),
      priceCoins: priceOf(order),
      deliveryContent: deliveredAt && !recipient ? ordered.deliveryContent : '',
      status: order.status,
      createTime: writeChinaTime(createdAt),
      productImageUrl: pictureOf(order),
      payerType: payer ? 'AGENT' : 'USER',
      payerName: payer ? payer.remark || payer.agent.name : user.name,
      recipientType: recipient ? 'AGENT' : 'USER',
      recipientId: recipient?.agent.id ?? user.id,
      recipientName: recipientOf(order),
      ...order.receiver,
      buyerNote: order.note,
      logisticsStatus: order.logistics,
      logisticsCompany: '澜汀速运',
      trackingNo: deliveredAt ? `LT${id}` : '',
      enhancedCheckout: true,
      logisticsEvents: events,
    }
  }
  /** Sellers don't send anything, so they don't get the buyer's address. */
  const describeSale = (order: MicroOrder) => ({ ...describe(order), receiverPhone: '', shippingAddress: '' })
  // Looks through the user's own orders, so another user's order id gives the same 404 as an
  // unknown one.
  const findOrder = (user: Person, id = '') => {
    const order = purchases.ordersOf(user).find((one) => one.id === id)
    if (!order) throw refuse(404, '订单不存在')
    return order
  }

  // `partyType` here uses the same two words, `USER` and `AGENT`, that `describe` gives for payer
  // and recipient.
  get('/deziv/micro-store/checkout-options', { query: { checkoutVersion: 'int' } }, ({ user }) => ({
    self: {
      id: user.id,
      partyType: 'USER',
      displayName: user.name,
      avatarUrl: user.avatarUrl,
      phoneNumber: user.phone ?? '',
    },
    friends: phone.friendsOf(user.id).map(({ agent, remark }) => ({
      id: agent.id,
      partyType: 'AGENT',
      displayName: remark || agent.name,
      avatarUrl: agent.avatarUrl,
      phoneNumber: phoneNumberOf(agent),
    })),
    energyPerAgentReply: ENERGY_PER_REPLY,
  }))

  /** The first address comes from an earlier order, so that the user needn't enter it again. */
  function firstAddresses(user: Person): Address[] {
    // Orders with a recipient are passed over, because their receiver isn't the user.
    const own = purchases.ordersOf(user).find(({ recipient }) => !recipient)
    return own ? [{ id: `home-${user.id}`, isDefault: true, ...own.receiver }] : []
  }
  // The list found on first use is stored, so its entries keep their ids and past orders are
  // searched once per user. An empty list is stored too.
  const addressesOf = (user: Person) => {
    const known = addresses.get(user.id) ?? firstAddresses(user)
    addresses.set(user.id, known)
    return known
  }
  get('/deziv/micro-store/addresses', ({ user }) => addressesOf(user))
  const address = { receiverName: 'text', receiverPhone: 'text', shippingAddress: 'text', isDefault: 'bool' } as const
  post('/deziv/micro-store/addresses', { body: address }, ({ user, body }) => {
    const added: Address = { id: state.nextId(), ...body }
    // Starts from `addressesOf` rather than the map, so that an address taken from an earlier
    // order isn't lost when the user adds one before ever opening the list.
    addresses.set(user.id, [...addressesOf(user), added])
    return added
  })

  post('/deziv/micro-store/products/:id/purchase', { body: CHECKOUT }, ({ user, params, body }) => {
    // `buy` takes and returns lists. This route sends one line with one piece and uses the first
    // order that comes back.
    const [order] = once(user, body.requestId, () =>
      purchases.buy(user, [{ goods: shelf.find(params.id ?? ''), pieces: 1 }], body),
    )
    return { order: order && describe(order) }
  })

  const cartBody = { ...CHECKOUT, productIds: 'list', quantities: 'object?' } as const
  post('/deziv/micro-store/cart/checkout', { body: cartBody }, ({ user, body }) => {
    const { productIds, quantities = {} } = body
    const cart = shelf.cartOf(user.id)
    const bought = once(user, body.requestId, () => {
      const ids = productIds.map(String)
      // Refuses an empty selection, and a selection with any product that has left the cart since
      // the page was loaded. This comes before `buy`, so nothing has been paid at that point.
      if (ids.length === 0 || ids.some((id) => !cart.has(id))) throw refuse(400, '购物车已变化，请刷新后再结算')
      // Quantities come from the request, not from the cart, and a missing one counts as 1: ids
      // `a` and `b` with quantities `{ a: 3 }` give 3 and 1 pieces.
      const lines = ids.map((id) => ({ goods: shelf.find(id), pieces: Number(quantities[id] ?? 1) }))
      const made = purchases.buy(user, lines, body)
      // Runs after `buy` has returned, so a purchase that throws leaves the cart as it was.
      // Products that weren't selected stay in the cart.
      for (const id of ids) cart.delete(id)
      return made
    })
    return { orders: bought.map(describe) }
  })

  get('/deziv/micro-store/orders', ({ user }) => purchases.ordersOf(user).map(describe))
  get('/deziv/micro-store/sales', ({ user }) => purchases.salesOf(user).map(describeSale))
  get('/deziv/micro-store/orders/:id', ({ user, params }) => {
    // Sales are searched first, so a seller gets the view without phone and address. `find` gives
    // `undefined` for all others, and `findOrder` then decides between the order and a 404.
    const sale = purchases.salesOf(user).find(({ id }) => id === params.id)
    return sale ? describeSale(sale) : describe(findOrder(user, params.id))
  })
  post('/deziv/micro-store/orders/:id/payment', { body: PAYER }, ({ user, params, body }) => {
    const paid = once(user, body.requestId, () => {
      const order = findOrder(user, params.id)
      // Only an order waiting for payment may go on. This keeps a paid order from being charged
      // again and a friend's open decision from being overtaken.
      if (order.logistics !== 'WAITING_PAYMENT') throw refuse(409, '订单已付款或正在等待好友决定')
      purchases.payAgain(order, body)
      return order
    })
    return { order: describe(paid) }
  })
}
