import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { World } from '../../world/makeWorld'
import type { Person } from '../../world/records'
import { GOODS, SHOPS, STAR_GIFT_ID } from '../../world/sampleGoods'
import { oneFor } from '../oneFor'

/** The seller's id for the service's own shop. */
const SYSTEM = 'system'

export interface Goods {
  id: string
  /** The id of a person or an agent, or "system" for the service itself. */
  sellerId: string
  name: string
  subtitle: string
  description: string
  deliveryContent: string
  priceCoins: number
  originalPriceCoins?: number
  /** Undefined if it never sells out. */
  stock?: number
  soldCount: number
  pictures: string[]
  categoryCode: string
  /** Only "ACTIVE" goods are for sale. */
  status: string
  rating?: number
  ratingCount: number
  tags: string[]
  /** Why the service has rejected it. */
  reviewReason?: string
  /** When its review ends. Undefined after that. */
  reviewedAt?: number
}

export interface Shop {
  shopName: string
  shopIntro: string
  openedAt: string
}

/** What opening a shop costs, in copper coins. */
export const ENTRY_FEE = 500

export const isForSale = ({ status, stock, soldCount }: Goods) =>
  status === 'ACTIVE' && (stock === undefined || soldCount < stock)

const makeGoods = ({ agents, nextId }: World): Goods[] =>
  GOODS.map(({ pictures, category, name, price, was, seller = SYSTEM, sold, rating, tags, ...sketch }) => ({
    id: pictures ? nextId() : STAR_GIFT_ID,
    sellerId: [...agents.values()].find((agent) => agent.name === seller)?.id ?? seller,
    name,
    subtitle: sketch.subtitle ?? '',
    description: sketch.description,
    deliveryContent: sketch.content,
    priceCoins: price,
    originalPriceCoins: was,
    stock: sketch.stock,
    soldCount: sold,
    pictures: pictures ? pictures.split(',').map((picture) => `/media/goods/${picture}.jpg`) : [],
    categoryCode: category,
    status: 'ACTIVE',
    rating,
    ratingCount: Math.ceil(sold / 3),
    tags: tags?.split(',') ?? [],
  }))

/** The goods and shops of the phone's shop, which are the same for everybody, and the users' carts. */
function openShelf(world: World) {
  const goods = makeGoods(world)
  const carts = new Map<string, Map<string, number>>()
  /** By the seller's id. */
  const shops = new Map<string, Shop>()
  for (const { sellerId } of goods) {
    const seller = world.agents.get(sellerId) ?? world.people.get(sellerId)
    const [shopName = '', shopIntro = ''] = SHOPS[seller?.name ?? ''] ?? []
    // one day after the seller was created
    const openedAt = writeChinaTime((seller?.createdAt ?? Date.parse('2024-07-24')) + 86_400_000)
    shops.set(sellerId, { shopName, shopIntro, openedAt })
  }

  /** Whether the seller still exists. Goods of deleted agents aren't for sale. */
  const hasSeller = (id: string) => id === SYSTEM || world.agents.has(id) || world.people.has(id)

  /** A shop without a name is named after its owner, as the user calls them. */
  function describeSeller(id: string, user: Person) {
    const agent = world.agents.get(id)
    const person = world.people.get(id)
    const keeper = agent ? world.phone.nameFor(user.id, agent) : person?.name
    return {
      sellerId: id,
      sellerName:
        shops.get(id)?.shopName || (keeper ? `${keeper}的小店` : id === SYSTEM ? '澜汀官方小店' : '已关闭的小店'),
      sellerAvatarUrl: agent?.avatarUrl ?? person?.avatarUrl ?? '',
      sellerType: agent ? 'AGENT' : person ? 'USER' : 'SYSTEM',
    }
  }

  /** The number of pieces by product id. The latest product is last. */
  function cartOf(userId: string): Map<string, number> {
    const cart = carts.get(userId) ?? new Map()
    carts.set(userId, cart)
    return cart
  }

  return {
    goods,
    shops,
    hasSeller,
    describeSeller,
    cartOf,
    /** Refuses the request if the product no longer exists. */
    find(id: string): Goods {
      const found = goods.find((one) => one.id === id)
      if (!found) throw refuse(404, '商品不存在或已下架')
      return found
    },
    /** Ends the reviews that are due. The goods are then for sale, or rejected. */
    finishReviews(now: number) {
      for (const one of goods) {
        if ((one.reviewedAt ?? Infinity) > now) continue
        const isRefused = `${one.name} ${one.description}`.includes('代充')
        one.status = isRefused ? 'REJECTED' : 'ACTIVE'
        one.reviewReason = isRefused ? '商品介绍涉及代充服务，请修改后重新提交' : ''
        one.reviewedAt = undefined
      }
    },
    describe({ pictures, deliveryContent, reviewedAt: _, ...one }: Goods, user: Person) {
      const mine = one.sellerId === user.id
      return {
        ...one,
        ...describeSeller(one.sellerId, user),
        imageUrl: pictures[0] ?? '',
        images: pictures.slice(1),
        mine,
        // buyers get this with their order
        deliveryContent: mine ? deliveryContent : '',
      }
    },
  }
}

export const microShelf = oneFor(openShelf)
