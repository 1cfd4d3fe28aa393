/*
 * Turns the service's answer about the bubble store into typed items, combining the fields shared
 * by all decorations with those that bubbles need.
 */
import { asJsonObject, type JsonObject, readInt, readObjectList, readText, readTime } from '@/core/json'
import { type Catalogue, type Decoration, readDecoration } from '@/shared/wardrobe/records'
import type { BubbleSkin } from './bubblePalette'

/** One skin of the bubble store. */
export interface BubbleItem extends BubbleSkin, Decoration {
  readonly sortOrder: number
  readonly acquiredAt: Date | undefined
}

export type BubbleCatalogue = Catalogue<BubbleItem>

/**
 * Accepts both spellings of a field. The second one is used only if the first is null or
 * undefined, so an empty text in the first one wins.
 */
export const readBubbleItem = (item: JsonObject): BubbleItem => ({
  ...readDecoration(item),
  assetKey: readText(item.assetKey ?? item.asset_key),
  imageUrl: readText(item.imageUrl ?? item.image_url),
  styleKey: readText(item.styleKey ?? item.style_key),
  sortOrder: readInt(item.sortOrder ?? item.sort_order),
  acquiredAt: readTime(item.acquiredAt ?? item.acquired_at),
})

export const readBubbleCatalogue = (data: unknown): BubbleCatalogue => ({
  items: readObjectList(asJsonObject(data)?.items, readBubbleItem),
  energy: readInt(asJsonObject(data)?.energy),
})
