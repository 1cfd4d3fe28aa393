/*
 * Turns the service's JSON for avatar frames into typed records and derives the key and the
 * validity text that go with them. Fields with longer names are looked up in camelCase first and
 * in snake_case second, so either spelling works. The catalogue reader runs the item reader over
 * the list and adds the worn frame, which comes from separate fields of the same object.
 */
import { type JsonObject, readInt, readObjectList, readText, readTime } from '@/core/json'
import { type Catalogue, type Decoration, readDecoration } from '@/shared/wardrobe'
import { formatClockTime, formatMonthDay } from '@/ui/text/times'

export interface AvatarFrameItem extends Decoration {
  readonly assetKey: string
  readonly imageUrl: string
  readonly animatedUrl: string
  /** True for frames that belong to a title. They expire. */
  readonly timeLimited: boolean
  readonly validUntil: Date | undefined
}

/** The frame that the user wears. It may be missing among the catalogue's items. */
export type WornFrame = Pick<AvatarFrameItem, 'code' | 'assetKey' | 'imageUrl' | 'animatedUrl'>

export interface AvatarFrameCatalogue extends Catalogue<AvatarFrameItem> {
  readonly userAvatarUrl: string
  readonly worn: WornFrame | undefined
}

/**
 * `??` falls back on null and undefined alone, so an empty camelCase field still wins over a
 * filled snake_case one.
 */
export const readAvatarFrameItem = (item: JsonObject): AvatarFrameItem => ({
  ...readDecoration(item),
  assetKey: readText(item.assetKey ?? item.asset_key),
  imageUrl: readText(item.imageUrl ?? item.image_url),
  animatedUrl: readText(item.animatedUrl ?? item.animated_url),
  timeLimited: readText(item.sourceType ?? item.source_type).toUpperCase() === 'TITLE',
  validUntil: readTime(item.validUntil ?? item.valid_until),
})

/**
 * An empty code means that no frame is worn, whatever the other fields hold.
 */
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

/** The `frameId` for `FramedAvatar`. */
export const frameKeyOf = ({ assetKey, code }: WornFrame): string => assetKey || code

/**
 * `timeLimited` isn't checked here. A frame without an end date gets the general text, so the
 * caller decides which frames show it.
 */
export const frameValidityText = ({ validUntil }: AvatarFrameItem): string =>
  validUntil ? `有效至 ${formatMonthDay(validUntil)} ${formatClockTime(validUntil)}` : '限时拥有'
