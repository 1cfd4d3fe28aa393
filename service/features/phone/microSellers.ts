/*
 * Lets users open a shop in the phone and manage its products. A user pays the entry fee once,
 * which creates the shop record that creating products and editing the profile require. New and
 * changed products are stored as `PENDING_REVIEW` with a time at which the review ends; nothing
 * here waits for that time. Shops and goods live in the shelf from `microShelf`.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { keepPicture } from '../../shared/keepPicture'
import { ENTRY_FEE, type Goods, microShelf } from '../../shared/phone/microShelf'
import type { Person } from '../../world/records'

const PRODUCT = {
  name: 'text',
  description: 'text',
  deliveryContent: 'text',
  priceCoins: 'int',
  stock: 'int?',
  categoryCode: 'text',
  imageUrl: 'text?',
  removeImage: 'bool?',
} as const

/** How long the review of a product takes, in milliseconds. */
const REVIEW = 20_000

/** Users' own shops in the phone. Each change of a product is reviewed first. */
export default function addMicroSellers({ post, put, delete: remove, state, now }: Service) {
  const shelf = microShelf(state)
  const shopOf = ({ id }: Person) => {
    const shop = shelf.shops.get(id)
    if (!shop) throw refuse(403, '请先入驻微聊商店')
    return shop
  }
  // Gives back the stored object itself, so the routes below change the product by writing to it.
  const ownGoods = (user: Person, id = ''): Goods => {
    const goods = shelf.find(id)
    if (goods.sellerId !== user.id) throw refuse(403, '只能管理自己的商品')
    return goods
  }

  post('/deziv/micro-store/entry', ({ user }) => {
    if (shelf.shops.has(user.id)) throw refuse(409, '你已经入驻过了')
    // Comes after the check, so nobody pays twice, and before the shop is stored, so a payment
    // that throws leaves no shop behind.
    user.purse.pay('copper', ENTRY_FEE, '微聊商店入驻金')
    shelf.shops.set(user.id, { shopName: '', shopIntro: '', openedAt: writeChinaTime(now()) })
    return true
  })
  const profile = { shopName: 'text', shopIntro: 'text?' } as const
  put('/deziv/micro-store/seller/profile', { body: profile }, ({ user, body: { shopName, shopIntro = '' } }) => {
    // Keeps `openedAt`. An intro that is left out is saved as empty, not kept.
    Object.assign(shopOf(user), { shopName, shopIntro })
    return true
  })

  post('/deziv/micro-store/products/image', { body: { file: 'file' } }, ({ body }) => keepPicture(state, body.file))
  post('/deziv/micro-store/products', { body: PRODUCT }, ({ user, body }) => {
    // Called for its 403 alone; the result isn't needed.
    shopOf(user)
    // `removeImage` is taken out so that the spread below doesn't store it in the product.
    const { imageUrl, removeImage: _, ...texts } = body
    if (!imageUrl) throw refuse(400, '请上传商品图片')
    const goods: Goods = {
      ...texts,
      id: state.nextId(),
      sellerId: user.id,
      subtitle: '',
      soldCount: 0,
      pictures: [imageUrl],
      status: 'PENDING_REVIEW',
      reviewedAt: now() + REVIEW,
      ratingCount: 0,
      tags: [],
    }
    // Puts the newest product at the front, and lists filtered from the shelf keep that order.
    shelf.goods.unshift(goods)
    return shelf.describe(goods, user)
  })
  put('/deziv/micro-store/products/:id', { body: PRODUCT }, ({ user, params, body }) => {
    const goods = ownGoods(user, params.id)
    const { imageUrl, removeImage, ...texts } = body
    // A new picture wins even if `removeImage` is set. With neither, the old pictures stay.
    const pictures = imageUrl ? [imageUrl] : removeImage ? [] : goods.pictures
    const review = { status: 'PENDING_REVIEW', reviewReason: '', reviewedAt: now() + REVIEW }
    // `stock` is named explicitly so that leaving it out clears the old number; a missing key in
    // `texts` would leave it in place. Id, seller and sold count aren't touched.
    Object.assign(goods, texts, { stock: texts.stock, pictures, ...review })
    return shelf.describe(goods, user)
  })
  put('/deziv/micro-store/products/:id/enable', ({ user, params }) => {
    const goods = ownGoods(user, params.id)
    if (!['OFFLINE', 'ACTIVE'].includes(goods.status)) throw refuse(400, '商品还不能上架')
    goods.status = 'ACTIVE'
    return true
  })
  remove('/deziv/micro-store/products/:id', ({ user, params }) => {
    // The record stays on the shelf, so the owner still sees it among their own products, but
    // buyers' lists skip it.
    ownGoods(user, params.id).status = 'OFFLINE'
    return true
  })
}
