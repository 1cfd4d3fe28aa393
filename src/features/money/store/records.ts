import { asJsonObject, type JsonObject, readBool, readInt, readOptionalInt, readText, readTime } from '@/core/json'
import { serviceTime } from '@/core/signing'
import type { IconName } from '@/ui/Icon'
import { formatClockTime, formatDate, twoDigits } from '@/ui/text/times'

export interface StoreProduct {
  readonly id: string
  readonly productType: string
  readonly name: string
  readonly description: string
  readonly priceCoins: number
  /** How much voice time it gives, or how long it works. */
  readonly grantSeconds: number
  readonly dailyLimit: number | undefined
  readonly remainingToday: number | undefined
  readonly accentColor: string
  readonly badge: string
  readonly imageUrl: string
  readonly sortOrder: number
}

export interface StoreWallet {
  readonly coinBalance: number
  readonly energyBalance: number
  readonly remainingVoiceSeconds: number
  readonly chatPassExpiresAt: Date | undefined
  readonly chatPassActive: boolean
}

const ACCENT = '#16B8A6'

/** Ignores the opacity in front of the six color digits. Returns the default for anything that isn't a color. */
function parseAccentColor(value: unknown): string {
  const digits = /^#?([0-9a-f]+)$/i.exec(readText(value, ACCENT))?.[1]
  return digits ? `#${digits.padStart(6, '0').slice(-6)}` : ACCENT
}

export const readStoreProduct = (item: JsonObject): StoreProduct => ({
  id: readText(item.id),
  productType: readText(item.productType ?? item.product_type, 'OTHER'),
  name: readText(item.name),
  description: readText(item.description),
  priceCoins: readInt(item.priceCoins ?? item.price_coins),
  grantSeconds: readInt(item.grantSeconds ?? item.grant_seconds),
  dailyLimit: readOptionalInt(item.dailyLimit ?? item.daily_limit),
  remainingToday: readOptionalInt(item.remainingToday ?? item.remaining_today),
  accentColor: parseAccentColor(item.accentColor),
  badge: readText(item.badge),
  imageUrl: readText(item.imageUrl ?? item.image_url),
  sortOrder: readInt(item.sortOrder ?? item.sort_order),
})

export function readStoreWallet(data: unknown): StoreWallet {
  const object = asJsonObject(data) ?? {}
  return {
    coinBalance: readInt(object.coinBalance ?? object.coin_balance),
    energyBalance: readInt(object.energyBalance ?? object.energy_balance),
    remainingVoiceSeconds: readInt(object.remainingVoiceSeconds ?? object.remaining_voice_seconds),
    chatPassExpiresAt: readTime(object.chatPassExpiresAt ?? object.chat_pass_expires_at),
    chatPassActive: readBool(object.chatPassActive ?? object.chat_pass_active, 'trimmed'),
  }
}

interface Kind {
  readonly label: string
  readonly icon: IconName
}

const KINDS: Readonly<Record<string, Kind>> = {
  ALL: { label: '全部商品', icon: 'apps' },
  VOICE_CARD: { label: '语音通话', icon: 'call' },
  CHAT_PASS: { label: '畅聊权益', icon: 'all_inclusive' },
  ENERGY_PACK: { label: '能量补给', icon: 'bolt' },
  THEME: { label: '个性装扮', icon: 'palette' },
  AVATAR_FRAME: { label: '个性装扮', icon: 'face' },
  MEMBERSHIP: { label: '会员权益', icon: 'workspace_premium' },
  GIFT: { label: '礼物', icon: 'card_giftcard' },
  HEAT_CARD: { label: '热度加速', icon: 'local_fire_department' },
}
const OTHER: Kind = { label: '其他', icon: 'inventory_2_outlined' }

export const productKind = (type: string): Kind => (Object.hasOwn(KINDS, type) ? (KINDS[type] ?? OTHER) : OTHER)

export const minutesOf = ({ grantSeconds }: StoreProduct): number => Math.trunc(grantSeconds / 60)
export const heatHours = ({ grantSeconds }: StoreProduct): number => Math.round(grantSeconds / 3600)

export const isSoldOut = ({ dailyLimit = 0, remainingToday = 0 }: StoreProduct): boolean =>
  dailyLimit >= 1 && remainingToday < 1

/** `chatPassActive` may still be true after the pass has expired. */
export const isChatPassActive = ({ chatPassActive, chatPassExpiresAt }: StoreWallet, now = serviceTime()): boolean =>
  chatPassActive && (chatPassExpiresAt === undefined || chatPassExpiresAt.getTime() > now)

export function passExpiryText(expiry: Date | undefined): string {
  if (!expiry) return '到期时间同步中'
  return `有效期至 ${formatDate(expiry)} ${formatClockTime(expiry)}`
}

export function remainingPassText(expiry: Date | undefined, now = serviceTime()): string {
  if (!expiry) return '剩余时间同步中'
  const seconds = Math.trunc((expiry.getTime() - now) / 1000)
  if (seconds < 1) return '即将到期'
  const total = Math.ceil(seconds / 60)
  const [days, hours, minutes] = [Math.trunc(total / 1440), Math.trunc((total % 1440) / 60), total % 60]
  if (days > 0) return `剩余 ${days} 天 ${hours} 小时`
  return hours > 0 ? `剩余 ${hours} 小时 ${minutes} 分钟` : `剩余 ${minutes} 分钟`
}

/** "125:07" */
export function formatVoiceBalance(seconds: number): string {
  const left = Math.max(0, seconds)
  return `${Math.trunc(left / 60)}:${twoDigits(left % 60)}`
}

export function productSummary(product: StoreProduct): string {
  const { productType, description } = product
  if (productType === 'HEAT_CARD') return `给自己的智能体加热 ${heatHours(product)} 小时`
  if (productType === 'VOICE_CARD' && minutesOf(product) > 0) return `${minutesOf(product)} 分钟语音时长`
  if (productType === 'CHAT_PASS') return '24 小时适用标注为“畅聊卡适用”的聊天模型'
  return description || productKind(productType).label
}
