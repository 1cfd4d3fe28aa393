/*
 * Holds the store's requests to the service, from browsing and search to cart, checkout, orders
 * and the user's own shop. A typical function builds a call under ROOT, passes it to askObject,
 * askList or raisingCall together with the message for a failure, and turns the answer into typed
 * records with a reader from the records folder. The functions keep no state, so callers hold the
 * results, count the pages and supply the request ids for payments.
 */
import {
  ApiException,
  apiDelete,
  apiGet,
  apiPost,
  apiPut,
  askList,
  askObject,
  encodePathSegment,
  raisingCall,
} from '@/core/api'
import { fieldsOf } from '@/core/fields'
import { asJsonObject, readObjectList, readText, readTextList } from '@/core/json'
import { findUploadedUrl, uploadFile } from '@/core/media/upload'
import type { ListPage } from '@/core/pagedHolder'
import { type MicroWalletSummary, readMicroWallet } from '@/shared/microWallet'
import {
  CHECKOUT_VERSION,
  checkoutBody,
  type MicroAddress,
  type MicroCheckoutOptions,
  type MicroCheckoutRequest,
  type MicroPaymentChoice,
  type Pieces,
  paymentBody,
  readAddress,
  readCheckoutOptions,
} from './records/checkout'
import { type MicroStoreHome, readStoreHome, type ShopProfile } from './records/home'
import { type MicroOrder, readOrder } from './records/order'
import { type MicroProduct, readProduct } from './records/product'
import { type MicroShop, readShop } from './records/shop'
import { type MicroWalletEntry, readWalletEntry } from './records/wallet'

const ROOT = '/deziv/micro-store'
/**
 * The id is encoded, because a slash or question mark in it would otherwise change which path is
 * requested.
 */
const pathOf = (kind: 'products' | 'cart' | 'orders', id: string) => `${ROOT}/${kind}/${encodePathSegment(id)}`

export async function fetchStoreHome(): Promise<MicroStoreHome> {
  // Home, product list and checkout options send the same CHECKOUT_VERSION as a query, so these
  // three must change together.
  const call = apiGet(`${ROOT}/home`, { query: { checkoutVersion: CHECKOUT_VERSION } })
  return readStoreHome(await askObject('微聊商店加载失败，请稍后重试', call))
}

const PAGE_SIZE = 20

/**
 * Shared by the product list, the search and the lookup of one product. Only a literal true counts
 * as hasMore; with a missing value or the text "true" the list ends here instead of asking for
 * pages without end.
 */
async function askProducts(fallback: string, call: ReturnType<typeof apiGet>): Promise<ListPage<MicroProduct>> {
  const data = await askObject(fallback, call)
  return { items: readObjectList(data.items, readProduct), hasMore: fieldsOf(data)('hasMore') === true }
}

/** An empty `category` means all products. Pages count from 0 in the app, but from 1 at the service. */
export function fetchProducts(page: number, category = ''): Promise<ListPage<MicroProduct>> {
  // The first page of the app, 0, is asked for as 1. A category of nothing but spaces is treated
  // like an empty one.
  const query = {
    page: page + 1,
    pageSize: PAGE_SIZE,
    checkoutVersion: CHECKOUT_VERSION,
    category: category.trim() || undefined,
  }
  return askProducts('商品加载失败，请稍后重试', apiGet(`${ROOT}/products`, { query }))
}

export type SearchSort = 'DEFAULT' | 'SALES' | 'PRICE_ASC' | 'PRICE_DESC'

export interface ProductSearchQuery {
  readonly keyword: string
  readonly sort: SearchSort
  readonly inStockOnly: boolean
  readonly agentShopsOnly: boolean
}

const SEARCH_FAILED = '搜索失败，请稍后重试'

export function searchProducts(page: number, search: ProductSearchQuery): Promise<ListPage<MicroProduct>> {
  // Filters that are off become undefined rather than false or an empty string, so a filter has a
  // value only when it narrows the search.
  const query = {
    keyword: search.keyword.trim() || undefined,
    sort: search.sort,
    inStockOnly: search.inStockOnly || undefined,
    sellerType: search.agentShopsOnly ? 'AGENT' : undefined,
    page: page + 1,
    pageSize: PAGE_SIZE,
  }
  return askProducts(SEARCH_FAILED, apiGet(`${ROOT}/search`, { query }))
}

const MOST_SUGGESTIONS = 8

export async function fetchSuggestions(text: string): Promise<string[]> {
  const call = apiGet(`${ROOT}/search/suggest`, { query: { keyword: text.trim() } })
  // Repeats are removed before the cut. If the first 8 of 10 texts contain 2 repeats, cutting
  // first would leave only 6 suggestions although more were sent. The Set keeps the service's
  // order.
  return [...new Set(readTextList(await raisingCall(SEARCH_FAILED, call)))].slice(0, MOST_SUGGESTIONS)
}

/** A shop with one page of its products. */
export async function fetchShop(sellerId: string, page: number): Promise<MicroShop> {
  // Counts like the product lists: page 0 of the app is page 1 here. The shop's own data comes
  // again with each page.
  const query = { page: page + 1, pageSize: PAGE_SIZE }
  const call = apiGet(`${ROOT}/shops/${encodePathSegment(sellerId)}`, { query })
  return readShop(await askObject('店铺加载失败，请稍后重试', call))
}

const LEDGER_SIZE = 30

/** The balance with one page of transactions. */
export async function fetchWallet(
  cursor?: string,
): Promise<ListPage<MicroWalletEntry> & { wallet: MicroWalletSummary }> {
  // The ledger is paged by cursor and not by number. Leaving the cursor out asks for the newest
  // request's start, and later calls pass the cursor of the page before.
  const call = apiGet(`${ROOT}/wallet`, { query: { cursor, limit: LEDGER_SIZE } })
  const data = await askObject('微聊钱包加载失败，请稍后重试', call)
  const of = fieldsOf(data)
  const next = readText(of('nextCursor'))
  // An empty cursor ends the list even if the service claims that there is more, since nothing
  // would mark where the next page begins.
  return {
    wallet: readMicroWallet(data.wallet),
    items: readObjectList(data.ledger, readWalletEntry),
    cursor: next,
    hasMore: next !== '' && of('hasMore') === true,
  }
}

const LOOK_UP_SIZE = 40

/** The service has no request for a single product, so this searches the first page of products with this name. */
export async function findProduct(productId: string, name?: string): Promise<MicroProduct | undefined> {
  // The page is already the service's number here, so 1 is the first page and nothing is added.
  const call = apiGet(`${ROOT}/search`, { query: { keyword: name, page: 1, pageSize: LOOK_UP_SIZE } })
  const { items } = await askProducts(SEARCH_FAILED, call)
  // Names aren't unique, so only the id decides. The result is undefined if the product isn't
  // among the 40 matches asked for, which doesn't prove that it no longer exists.
  return items.find(({ id }) => id === productId)
}

/**
 * The requests that read or change the cart all answer with the cart's products, so they share
 * this reader and callers can replace their whole cart with the result.
 */
const readCart = (data: unknown): MicroProduct[] => readObjectList(data, readProduct)

export const fetchCart = async (): Promise<MicroProduct[]> =>
  readCart(await raisingCall('购物车加载失败，请稍后重试', apiGet(`${ROOT}/cart`)))

/** Sets the quantity of a product in the cart; the service doesn't add to the old one. Returns the whole cart. */
export async function putIntoCart(
  productId: string,
  quantity: number,
  failed = '加入购物车失败，请稍后重试',
): Promise<MicroProduct[]> {
  return readCart(await raisingCall(failed, apiPost(`${ROOT}/cart`, { body: { productId, quantity } })))
}

export const removeFromCart = async (productId: string): Promise<MicroProduct[]> =>
  readCart(await raisingCall('移出购物车失败，请稍后重试', apiDelete(pathOf('cart', productId))))

export async function fetchCheckoutOptions(): Promise<MicroCheckoutOptions> {
  const call = apiGet(`${ROOT}/checkout-options`, { query: { checkoutVersion: CHECKOUT_VERSION } })
  return readCheckoutOptions(await askObject('结算信息加载失败，请稍后重试', call))
}

export const fetchAddresses = async (): Promise<MicroAddress[]> =>
  readObjectList(await askList('地址加载失败，请稍后重试', apiGet(`${ROOT}/addresses`)), readAddress)

export const saveAddress = (address: Omit<MicroAddress, 'id'>): Promise<unknown> =>
  raisingCall('地址保存失败', apiPost(`${ROOT}/addresses`, { body: address }))

/**
 * Takes the order out of the answer's "order" field. Without an object there the result is
 * undefined: the request went through, but the caller has no order to show and must get it in
 * another way.
 */
const readNewOrder = (data: unknown): MicroOrder | undefined => {
  const order = asJsonObject(asJsonObject(data)?.order)
  return order && readOrder(order)
}

/** Buys a single piece of a product. */
export async function purchaseProduct(
  productId: string,
  request: MicroCheckoutRequest,
  requestId: string,
): Promise<MicroOrder | undefined> {
  const call = apiPost(`${pathOf('products', productId)}/purchase`, { body: checkoutBody(request, requestId) })
  return readNewOrder(await raisingCall('购买失败，请稍后重试', call))
}

/** Buys products that are in the cart. */
export function checkoutCart(pieces: Pieces, request: MicroCheckoutRequest, requestId: string): Promise<unknown> {
  // Splits the map into two fields that belong together: a → 2 and b → 1 become productIds [a, b]
  // and quantities {a: 2, b: 1}. Both come from the same map, so no id lacks its quantity.
  const goods = { productIds: [...pieces.keys()], quantities: Object.fromEntries(pieces) }
  // The goods are spread last, so they win over fields of the same name in the common checkout
  // body.
  const body = { ...checkoutBody(request, requestId), ...goods }
  return raisingCall('购物车结算失败，请稍后重试', apiPost(`${ROOT}/cart/checkout`, { body }))
}

export const fetchOrders = async (): Promise<MicroOrder[]> =>
  readObjectList(await raisingCall('订单加载失败，请稍后重试', apiGet(`${ROOT}/orders`)), readOrder)

export const fetchOrder = async (orderId: string): Promise<MicroOrder> =>
  readOrder(await askObject('订单详情加载失败，请稍后重试', apiGet(pathOf('orders', orderId))))

export async function payOrder(
  orderId: string,
  choice: MicroPaymentChoice,
  requestId: string,
): Promise<MicroOrder | undefined> {
  // The request id comes from the caller and isn't made here, so the caller decides whether a
  // further attempt counts as the same request.
  const call = apiPost(`${pathOf('orders', orderId)}/payment`, { body: paymentBody(choice, requestId) })
  return readNewOrder(await raisingCall('付款请求提交失败，请稍后重试', call))
}

/** Returns the URL of the uploaded picture. */
export async function uploadProductPicture(picture: File): Promise<string> {
  const answer = await uploadFile(`${ROOT}/products/image`, picture, { refusal: '商品图片上传失败，请稍后重试' })
  const address = findUploadedUrl(answer)
  // An upload can be answered without a usable URL. Throwing here means that callers never store
  // an empty address as a product's picture.
  if (!address) throw new ApiException('商品图片上传失败')
  return address
}

/**
 * What the seller can edit, sent as it is by both createProduct and updateProduct.
 */
export interface ProductBody {
  readonly name: string
  readonly description: string
  readonly deliveryContent: string
  readonly priceCoins: number
  /** null if the stock is unlimited. */
  readonly stock: number | null
  readonly categoryCode: string
  /** Only set if the picture has changed. */
  readonly imageUrl?: string
  /**
   * Can only be true or left out. Leaving out both this and imageUrl expresses that the picture is
   * unchanged.
   */
  readonly removeImage?: true
}

/** Returns the id of the new product. */
export async function createProduct(product: ProductBody): Promise<string> {
  const data = await raisingCall('商品发布失败，请稍后重试', apiPost(`${ROOT}/products`, { body: product }))
  return readText(asJsonObject(data)?.id)
}

export const updateProduct = (productId: string, product: ProductBody): Promise<unknown> =>
  raisingCall('商品保存失败，请稍后重试', apiPut(pathOf('products', productId), { body: product }))

/**
 * The counterpart of delistProduct: this one puts to the product's "enable" path, while delisting
 * sends a DELETE to the product itself.
 */
export const relistProduct = (productId: string): Promise<unknown> =>
  raisingCall('商品上架失败，请稍后重试', apiPut(`${pathOf('products', productId)}/enable`))

export const delistProduct = (productId: string): Promise<unknown> =>
  raisingCall('商品下架失败，请稍后重试', apiDelete(pathOf('products', productId)))

/** Opens a shop for the user. This costs copper coins. */
export const enterStore = (): Promise<unknown> => raisingCall('商店入驻失败，请稍后重试', apiPost(`${ROOT}/entry`))

/**
 * Picks the two fields by name, so anything else that the passed object carries isn't sent.
 */
export const saveShopProfile = ({ shopName, shopIntro }: ShopProfile): Promise<unknown> =>
  raisingCall('店铺资料保存失败', apiPut(`${ROOT}/seller/profile`, { body: { shopName, shopIntro } }))

/** Orders in which the user is the seller. */
export const fetchSales = async (): Promise<MicroOrder[]> =>
  readObjectList(await raisingCall('销售记录加载失败，请稍后重试', apiGet(`${ROOT}/sales`)), readOrder)
