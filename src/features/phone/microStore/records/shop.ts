/*
 * Reads a shop with its products and derives the texts that introduce it. readShop supplies the
 * defaults that the helpers rely on: sellerType selects the kind of shop, and sellerName stands in
 * for a missing title. shopAgeText works apart from the record, on a date the caller must have
 * checked, since openedAt may be undefined.
 */
import { fieldsOf } from '@/core/fields'
import { type JsonObject, readBool, readInt, readObjectList, readRawText, readTime } from '@/core/json'
import { isCode, type MicroProduct, readProduct } from './product'

/** A shop with one page of its products. */
export interface MicroShop {
  readonly sellerName: string
  readonly sellerAvatarUrl: string
  readonly sellerType: string
  readonly shopName: string
  readonly shopIntro: string
  readonly productCount: number
  readonly totalSold: number
  readonly openedAt: Date | undefined
  readonly products: readonly MicroProduct[]
  readonly hasMore: boolean
}

export function readShop(item: JsonObject): MicroShop {
  const of = fieldsOf(item)
  return {
    sellerName: readRawText(of('sellerName'), '澜汀店主'),
    sellerAvatarUrl: readRawText(of('sellerAvatarUrl')),
    sellerType: readRawText(of('sellerType'), 'USER'),
    shopName: readRawText(of('shopName')),
    shopIntro: readRawText(of('shopIntro')),
    productCount: readInt(of('productCount')),
    totalSold: readInt(of('totalSold')),
    openedAt: readTime(of('openedAt')),
    products: readObjectList(item.products, readProduct),
    hasMore: readBool(of('hasMore'), 'trimmed'),
  }
}

/**
 * Uses || because a missing shopName is read as an empty string, which ?? would let through.
 */
export const shopTitle = ({ shopName, sellerName }: MicroShop): string => shopName || sellerName

interface ShopKind {
  /** Shown beside the name. */
  readonly chip?: string
  /** Shown if the shop has no introduction. */
  readonly intro: string
}

const PLAYER: ShopKind = { intro: '澜汀玩家的个人小店' }
const AGENT: ShopKind = { chip: 'TA 的小店', intro: '这位智能体好友亲自打理的小店' }
const OFFICIAL: ShopKind = { chip: '官方', intro: '澜汀官方直营，长期有货' }

export const isKeptByAgent = ({ sellerType }: MicroShop): boolean => isCode(sellerType, 'AGENT')

/**
 * Any type other than AGENT and SYSTEM, including an unknown one, is treated as a player's shop.
 */
export const shopKind = (shop: MicroShop): ShopKind =>
  isKeptByAgent(shop) ? AGENT : isCode(shop.sellerType, 'SYSTEM') ? OFFICIAL : PLAYER

const DAY = 86_400_000

/** The age of a shop: "12 天", "3 个月", "1 年". */
export function shopAgeText(openedAt: Date, now = Date.now()): string {
  // Counts whole periods of 24 hours, not calendar days. An opening time in the future gives zero
  // or less and ends up as "今天".
  const days = Math.trunc((now - openedAt.getTime()) / DAY)
  // Years are tested before months, or 400 days would read "13 个月" instead of "1 年". Both limits
  // ensure that the division gives at least 1.
  if (days > 364) return `${Math.floor(days / 365)} 年`
  if (days > 29) return `${Math.floor(days / 30)} 个月`
  return days < 1 ? '今天' : `${days} 天`
}
