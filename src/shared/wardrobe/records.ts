import { UnclearAnswerError } from '@/core/api'
import { asJsonObject, type JsonObject, readBool, readInt, readText } from '@/core/json'

/** A frame, a chat bubble or a theme. Users buy it with energy, own it forever, and wear one of each kind. */
export interface Decoration {
  readonly id: number
  readonly code: string
  readonly name: string
  readonly description: string
  readonly priceEnergy: number
  readonly enabled: boolean
  readonly owned: boolean
  readonly equipped: boolean
}

export interface Catalogue<T extends Decoration> {
  readonly items: readonly T[]
  /** The user's energy. */
  readonly energy: number
}

export interface DecorationPurchaseResult<T extends Decoration> {
  readonly item: T
  readonly remainingEnergy: number
  /** Whether the user already owned the item, so that nothing was paid. */
  readonly duplicate: boolean
}

/** Free items don't need to be bought. */
export const isUsable = ({ owned, priceEnergy }: Decoration): boolean => owned || priceEnergy < 1

export const readDecoration = (item: JsonObject): Decoration => ({
  id: readInt(item.id),
  code: readText(item.code),
  name: readText(item.name),
  description: readText(item.description),
  priceEnergy: readInt(item.priceEnergy ?? item.price_energy),
  enabled: readBool(item.enabled, 'trimmed'),
  owned: readBool(item.owned, 'trimmed'),
  equipped: readBool(item.equipped, 'trimmed'),
})

export const readPurchaseResult = <T extends Decoration>(
  data: JsonObject,
  readItem: (item: JsonObject) => T,
): DecorationPurchaseResult<T> => {
  const item = asJsonObject(data.item)
  // it may have been paid, so this is no refusal
  if (!item) throw new UnclearAnswerError('购买结果缺少商品数据')
  return {
    item: readItem(item),
    remainingEnergy: readInt(data.remainingEnergy ?? data.remaining_energy),
    duplicate: readBool(data.duplicate, 'trimmed'),
  }
}
