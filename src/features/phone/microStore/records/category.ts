import { fieldsOf } from '@/core/fields'
import { type JsonObject, readRawText } from '@/core/json'
import type { IconName } from '@/ui/Icon'

export interface MicroCategory {
  readonly code: string
  readonly name: string
  readonly iconKey: string
}

export const readCategory = (item: JsonObject): MicroCategory => ({
  code: readRawText(item.code, 'OTHER'),
  name: readRawText(item.name, '其他好物'),
  iconKey: readRawText(fieldsOf(item)('iconKey')),
})

interface CategoryLook {
  readonly icon: IconName
  readonly accent: string
}

const OTHER: CategoryLook = { icon: 'category', accent: '#a99db8' }

const LOOKS: Readonly<Record<string, CategoryLook>> = {
  FOOD: { icon: 'restaurant', accent: '#ff8c91' },
  CLOTHING: { icon: 'checkroom', accent: '#a98bff' },
  HOME: { icon: 'weekend', accent: '#67d6b1' },
  DIGITAL: { icon: 'devices', accent: '#78b7ff' },
  BEAUTY: { icon: 'spa', accent: '#ff8fc7' },
  GIFT: { icon: 'redeem', accent: '#f4c76d' },
}

/** Chosen by the code. The service's `iconKey` isn't used. */
export const categoryLook = ({ code }: MicroCategory): CategoryLook => LOOKS[code.toUpperCase()] ?? OTHER

/** Used if the service sends no categories. */
export const defaultCategories: readonly MicroCategory[] = [
  { code: 'FOOD', name: '美食零食', iconKey: 'restaurant' },
  { code: 'CLOTHING', name: '潮流穿搭', iconKey: 'checkroom' },
  { code: 'HOME', name: '居家好物', iconKey: 'weekend' },
  { code: 'DIGITAL', name: '数码潮玩', iconKey: 'devices' },
  { code: 'BEAUTY', name: '美妆护理', iconKey: 'spa' },
  { code: 'GIFT', name: '礼物收藏', iconKey: 'redeem' },
  { code: 'OTHER', name: '其他好物', iconKey: 'category' },
]
