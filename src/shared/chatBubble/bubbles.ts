import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, readText, readTime } from '@/core/json'
import type { BubbleSkin } from './bubblePalette'

/** One skin of the bubble store. */
export interface BubbleItem extends BubbleSkin {
  readonly id: number
  readonly code: string
  readonly name: string
  readonly description: string
  readonly priceEnergy: number
  readonly enabled: boolean
  readonly sortOrder: number
  readonly owned: boolean
  /** The user's own messages wear it. */
  readonly equipped: boolean
  readonly acquiredAt: Date | undefined
}

export interface BubbleCatalogue {
  readonly items: readonly BubbleItem[]
  /** What the user has to spend. */
  readonly energy: number
}

export const readBubbleItem = (item: JsonObject): BubbleItem => ({
  id: readInt(item.id),
  code: readText(item.code),
  name: readText(item.name),
  description: readText(item.description),
  assetKey: readText(item.assetKey ?? item.asset_key),
  imageUrl: readText(item.imageUrl ?? item.image_url),
  styleKey: readText(item.styleKey ?? item.style_key),
  priceEnergy: readInt(item.priceEnergy ?? item.price_energy),
  enabled: readBool(item.enabled, 'trimmed'),
  sortOrder: readInt(item.sortOrder ?? item.sort_order),
  owned: readBool(item.owned, 'trimmed'),
  equipped: readBool(item.equipped, 'trimmed'),
  acquiredAt: readTime(item.acquiredAt ?? item.acquired_at),
})

export const readBubbleCatalogue = (data: unknown): BubbleCatalogue => ({
  items: readObjectList(asJsonObject(data)?.items, readBubbleItem),
  energy: readInt(asJsonObject(data)?.energy),
})
