import { pickInt, pickText, pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { findMessageList } from '@/shared/microChat/records/messageList'

/** Something that the user has bought in the phone's shop and can give away. */
export interface PurchasedItem {
  readonly productId: string
  readonly name: string
  readonly imageUrl: string
  readonly quantity: number
}

const readItem = (fields: JsonObject): PurchasedItem => ({
  productId: pickTextOr(fields, ['productId', 'product_id']),
  name: pickText(fields, ['name']) ?? '已购商品',
  imageUrl: pickTextOr(fields, ['imageUrl', 'image_url']),
  quantity: pickInt(fields, ['quantity']) ?? 0,
})

/** Leaves out items that are used up. */
export const readPurchasedItems = (answer: unknown): PurchasedItem[] =>
  findMessageList(answer)
    .map(readItem)
    .filter(({ productId, quantity }) => productId !== '' && quantity >= 1)
