import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, readText, readTime } from '@/core/json'
import { formatClockTime, formatMonthDay } from '@/ui/text/times'

/** What frames and bubbles have in common. */
export interface Decoration {
  readonly id: number
  readonly code: string
  readonly name: string
  readonly priceEnergy: number
  readonly owned: boolean
  readonly equipped: boolean
}

export interface Catalogue<T extends Decoration> {
  readonly items: readonly T[]
  /** What the user has to spend. */
  readonly energy: number
}

export interface DecorationPurchaseResult<T extends Decoration> {
  readonly item: T
  readonly remainingEnergy: number
  /** It was the user's already: nothing was paid. */
  readonly duplicate: boolean
}

export interface AvatarFrameItem extends Decoration {
  readonly description: string
  readonly assetKey: string
  readonly imageUrl: string
  readonly animatedUrl: string
  readonly enabled: boolean
  /** A frame that comes with a title is worn for a time only. */
  readonly timeLimited: boolean
  readonly validUntil: Date | undefined
}

/** How the worn frame is drawn; it may be missing among the items. */
export type WornFrame = Pick<AvatarFrameItem, 'code' | 'assetKey' | 'imageUrl' | 'animatedUrl'>

export interface AvatarFrameCatalogue extends Catalogue<AvatarFrameItem> {
  readonly userAvatarUrl: string
  readonly worn: WornFrame | undefined
}

export const readAvatarFrameItem = (item: JsonObject): AvatarFrameItem => ({
  id: readInt(item.id),
  code: readText(item.code),
  name: readText(item.name),
  description: readText(item.description),
  assetKey: readText(item.assetKey ?? item.asset_key),
  imageUrl: readText(item.imageUrl ?? item.image_url),
  animatedUrl: readText(item.animatedUrl ?? item.animated_url),
  priceEnergy: readInt(item.priceEnergy ?? item.price_energy),
  enabled: readBool(item.enabled, 'trimmed'),
  owned: readBool(item.owned, 'trimmed'),
  equipped: readBool(item.equipped, 'trimmed'),
  timeLimited: readText(item.sourceType ?? item.source_type).toUpperCase() === 'TITLE',
  validUntil: readTime(item.validUntil ?? item.valid_until),
})

function readWornFrame(data: JsonObject): WornFrame | undefined {
  const code = readText(data.equippedFrameCode ?? data.equipped_frame_code)
  if (!code) return undefined
  return {
    code,
    assetKey: readText(data.equippedFrameAssetKey ?? data.equipped_frame_asset_key),
    imageUrl: readText(data.equippedFrameImageUrl ?? data.equipped_frame_image_url),
    animatedUrl: readText(data.equippedFrameAnimatedUrl ?? data.equipped_frame_animated_url),
  }
}

export const readAvatarFrameCatalogue = (data: JsonObject): AvatarFrameCatalogue => ({
  items: readObjectList(data.items, readAvatarFrameItem),
  energy: readInt(data.energy),
  userAvatarUrl: readText(data.userAvatarUrl ?? data.user_avatar_url),
  worn: readWornFrame(data),
})

export const readPurchaseResult = <T extends Decoration>(
  data: JsonObject,
  readItem: (item: JsonObject) => T,
): DecorationPurchaseResult<T> => ({
  item: readItem(asJsonObject(data.item) ?? {}),
  remainingEnergy: readInt(data.remainingEnergy ?? data.remaining_energy),
  duplicate: readBool(data.duplicate, 'trimmed'),
})

/** How a frame is drawn. */
export const frameKeyOf = ({ assetKey, code }: WornFrame): string => assetKey || code

export const frameValidityText = ({ validUntil }: AvatarFrameItem): string =>
  validUntil ? `有效至 ${formatMonthDay(validUntil)} ${formatClockTime(validUntil)}` : '限时拥有'
