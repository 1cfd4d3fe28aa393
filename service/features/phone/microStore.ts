/*
 * Serves the shop's home page, product lists, search, seller pages and the cart. Buyers' lists
 * start from `onSale`, are narrowed by the route's filters and end in `pageOf`, which cuts out one
 * page and describes it for the user. Reviews have no timer here: they are completed when somebody
 * reads the shop or a cart, so `finishReviews` has to run before goods are read. The cart maps
 * product ids to quantities, and its routes answer with the whole new cart.
 */
import type { Service } from '../../server'
import { describeMicroWallet } from '../../shared/phone/describeMicroWallet'
import { ENTRY_FEE, type Goods, isForSale, microShelf } from '../../shared/phone/microShelf'
import type { Person } from '../../world/records'

/**
 * The code is matched with a product's `categoryCode`. A product with any other code appears in no
 * section, though still in the full list.
 */
const CATEGORIES = [
  ['FOOD', '美食零食', 'restaurant'],
  ['CLOTHING', '潮流穿搭', 'checkroom'],
  ['HOME', '居家好物', 'weekend'],
  ['DIGITAL', '数码潮玩', 'devices'],
  ['BEAUTY', '美妆护理', 'spa'],
  ['GIFT', '礼物收藏', 'redeem'],
  ['OTHER', '其他好物', 'category'],
].map(([code, name, iconKey]) => ({ code, name, iconKey }))

const PAGE = { page: 'int', pageSize: 'int' } as const
/** The number of goods in each section of the home page. */
const FIRST = 4
/** With more goods than this, the home page shows a single list without sections. */
const MOST_IN_SECTIONS = 100

/** The shop in the simulated phone: goods for virtual coins, and the cart. `microOrders.ts` has the orders. */
export default function addMicroStore({ get, post, delete: remove, state, now }: Service) {
  const shelf = microShelf(state)
  const { cartOf } = shelf
  // Goods must be active and their seller known to the shelf. Without the first call, a product
  // whose review time has passed would still be missing.
  const onSale = () => {
    shelf.finishReviews(now())
    return shelf.goods.filter(({ status, sellerId }) => status === 'ACTIVE' && shelf.hasSeller(sellerId))
  }

  // Pages count from 1. With 41 goods and a page size of 20, page 2 holds items 21 to 40 and
  // `hasMore` is true; with 40 goods it is false.
  const pageOf = (user: Person, goods: Goods[], { page, pageSize }: { page: number; pageSize: number }) => ({
    items: goods.slice((page - 1) * pageSize, page * pageSize).map((one) => shelf.describe(one, user)),
    hasMore: goods.length > page * pageSize,
  })

  function describeOwnShop({ id, purse }: Person) {
    const shop = shelf.shops.get(id)
    // Sales are recognised by the start of the ledger's reason, so this word has to match the one
    // used when a sale is booked. Otherwise the total falls to 0.
    const sales = purse.ledger('virtual').filter(({ reason }) => reason.startsWith('售出'))
    return (
      shop && {
        userId: id,
        status: 'ACTIVE',
        entryFeeCopperCoins: ENTRY_FEE,
        totalSalesCoins: sales.reduce((sum, { change }) => sum + change, 0),
        productCount: shelf.goods.filter(({ sellerId }) => sellerId === id).length,
        joinedAt: shop.openedAt,
        shopName: shop.shopName,
        shopIntro: shop.shopIntro,
      }
    )
  }

  get('/deziv/micro-store/home', { query: { checkoutVersion: 'int' } }, ({ user }) => {
    // Has to come before `myProducts` is built, which reads the shelf directly and should show
    // finished reviews.
    const goods = onSale()
    const first = pageOf(user, goods, { page: 1, pageSize: 20 })
    return {
      wallet: describeMicroWallet(user),
      seller: describeOwnShop(user),
      copperBalance: user.purse.copper,
      entryFeeCopperCoins: ENTRY_FEE,
      products: first.items,
      productsHasMore: first.hasMore,
      myProducts: shelf.goods.filter(({ sellerId }) => sellerId === user.id).map((one) => shelf.describe(one, user)),
      categories: CATEGORIES,
      categorySections: CATEGORIES.map((category) => {
        // Exactly 100 goods still fill the sections. From 101 on, each category is sent with no
        // products and `hasMore` false.
        const inside = goods.length > MOST_IN_SECTIONS ? [] : goods.filter((one) => one.categoryCode === category.code)
        const { items, hasMore } = pageOf(user, inside, { page: 1, pageSize: FIRST })
        return { category, products: items, hasMore }
      }),
      cartCount: cartOf(user.id).size,
    }
  })

  const listed = { ...PAGE, checkoutVersion: 'int', category: 'text?' } as const
  get('/deziv/micro-store/products', { query: listed }, ({ user, query }) =>
    pageOf(
      user,
      onSale().filter(({ categoryCode }) => !query.category || categoryCode === query.category),
      query,
    ),
  )

  // A negative result puts `one` first: 9 sold against 2 gives 2 - 9 = -7, so the better seller
  // leads.
  const ORDERS: Record<string, (one: Goods, other: Goods) => number> = {
    SALES: (one, other) => other.soldCount - one.soldCount,
    PRICE_ASC: (one, other) => one.priceCoins - other.priceCoins,
    PRICE_DESC: (one, other) => other.priceCoins - one.priceCoins,
  }
  const search = { ...PAGE, keyword: 'text?', sort: 'text?', inStockOnly: 'bool?', sellerType: 'text?' } as const
  get('/deziv/micro-store/search', { query: search }, ({ user, query }) => {
    // An empty keyword matches all goods, because each text includes the empty string. Matching
    // respects upper and lower case.
    const { keyword = '', sort = '', inStockOnly, sellerType } = query
    const found = onSale()
      .filter(({ name, description, tags }) => [name, description, ...tags].some((text) => text.includes(keyword)))
      .filter((one) => !inStockOnly || isForSale(one))
      .filter(({ sellerId }) => !sellerType || shelf.describeSeller(sellerId, user).sellerType === sellerType)
    const order = ORDERS[sort]
    // `sort` changes the array in place, which is fine here because `filter` has made a new one;
    // the shelf keeps its order. Without a sort value, the goods stay in shelf order.
    return pageOf(user, order ? found.sort(order) : found, query)
  })

  get('/deziv/micro-store/search/suggest', { query: { keyword: 'text' } }, ({ query: { keyword } }) => {
    const words = onSale().flatMap(({ name, tags }) => [name, ...tags])
    // The set removes words shared by several products and keeps the order in which they first
    // appear.
    return [...new Set(words.filter((word) => word.includes(keyword)))]
  })

  get('/deziv/micro-store/shops/:id', { query: PAGE }, ({ user, params, query }) => {
    const sellerId = params.id ?? ''
    const goods = onSale().filter((one) => one.sellerId === sellerId)
    const { items, hasMore } = pageOf(user, goods, query)
    // Count and total cover all of the seller's goods on sale, not just this page. A seller
    // without a shop record adds no fields, since spreading `undefined` does nothing.
    return {
      ...shelf.describeSeller(sellerId, user),
      ...shelf.shops.get(sellerId),
      productCount: goods.length,
      totalSold: goods.reduce((sum, { soldCount }) => sum + soldCount, 0),
      products: items,
      hasMore,
    }
  })

  const describeCart = (user: Person) => {
    shelf.finishReviews(now())
    return [...cartOf(user.id)].flatMap(([id, cartQuantity]) => {
      // Searches the whole shelf, not `onSale`, so a product that went offline stays visible in
      // the cart. One that is no longer on the shelf is skipped, while its cart entry remains.
      const one = shelf.goods.find((goods) => goods.id === id)
      return one ? { ...shelf.describe(one, user), cartQuantity } : []
    })
  }

  get('/deziv/micro-store/cart', ({ user }) => describeCart(user))
  post('/deziv/micro-store/cart', { body: { productId: 'text', quantity: 'int?' } }, ({ user, body }) => {
    // Replaces the quantity instead of adding to it: 2 followed by 3 leaves 3. Without a quantity
    // it becomes 1.
    cartOf(user.id).set(shelf.find(body.productId).id, body.quantity ?? 1)
    return describeCart(user)
  })
  remove('/deziv/micro-store/cart/:id', ({ user, params }) => {
    cartOf(user.id).delete(params.id ?? '')
    return describeCart(user)
  })
}
