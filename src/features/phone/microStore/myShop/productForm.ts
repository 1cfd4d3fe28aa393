import { stateHolder, type Watchable } from '@/core/holders'
import { parseWhole } from '@/core/json'
import type { KeptForm } from '@/shared/keptForm'
import type { OpenRequest } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { cropImage } from '@/ui/media/cropImage'
import { pickImage } from '@/ui/media/pickImage'
import type { ProductBody } from '../api'
import type { MicroCategory } from '../records/category'
import type { MicroProduct } from '../records/product'

export interface ProductFields {
  readonly name: string
  readonly description: string
  readonly deliveryContent: string
  readonly price: string
  readonly stock: string
  readonly categoryCode: string
  /** A new picture, which is uploaded when the product is saved. */
  readonly picture: File | undefined
  /** Whether the user has removed the product's current picture. */
  readonly dropsPicture: boolean
  /** An earlier request to create this product, possibly with other texts, that has no clear answer yet. */
  readonly sent?: SentProduct | undefined
}

export interface SentProduct extends OpenRequest {
  /** Ids of the user's products before the request. */
  readonly knownIds: readonly string[]
  /** The product that the request has created. Set while it is being changed, when its texts may already differ. */
  readonly madeId?: string | undefined
}

export interface ProductDraft extends Omit<ProductBody, 'imageUrl' | 'removeImage'> {
  readonly picture: File | undefined
  readonly dropsPicture: boolean
}

export interface ProductOffer {
  /** Undefined for a new product. */
  readonly product: MicroProduct | undefined
  readonly categories: readonly MicroCategory[]
  readonly kept: KeptForm<ProductFields>
}

/** The initial values of the form. */
export function productFields({ product, categories }: Omit<ProductOffer, 'kept'>): ProductFields {
  const categoryCode = product?.categoryCode ?? ''
  return {
    name: product?.name ?? '',
    description: product?.description ?? '',
    deliveryContent: product?.deliveryContent ?? '',
    price: product ? String(product.priceCoins) : '',
    stock: product?.stock === undefined ? '' : String(product.stock),
    categoryCode: categories.some(({ code }) => code === categoryCode) ? categoryCode : 'OTHER',
    picture: undefined,
    dropsPicture: false,
  }
}

export const LONGEST = { name: 80, description: 500, deliveryContent: 4000 } as const
const HIGHEST_PRICE = 1_000_000_000
const HIGHEST_STOCK = 1_000_000

const judgeText = (text: string, what: string, longest: number, missing: string) => {
  if (!text.trim()) return missing
  return text.trim().length > longest ? `${what}不能超过 ${longest} 字` : undefined
}

const judgeNumber = (text: string, highest: number, wrong: string, tooHigh: string) => {
  const number = Number(text.trim())
  if (!/^\d+$/.test(text.trim()) || number < 1) return wrong
  return number > highest ? tooHigh : undefined
}

/** In the order in which faults are reported. */
const RULES = {
  name: ({ name }: ProductFields) => judgeText(name, '商品名称', LONGEST.name, '请填写商品名称'),
  description: ({ description }: ProductFields) =>
    judgeText(description, '商品介绍', LONGEST.description, '请填写商品介绍'),
  deliveryContent: ({ deliveryContent }: ProductFields) =>
    judgeText(deliveryContent, '商品内容', LONGEST.deliveryContent, '请填写购买后可见的内容'),
  price: ({ price }: ProductFields) =>
    price.trim() ? judgeNumber(price, HIGHEST_PRICE, '价格必须是大于 0 的整数', '价格超出上限') : '请填写商品价格',
  stock: ({ stock }: ProductFields) =>
    stock.trim()
      ? judgeNumber(stock, HIGHEST_STOCK, '库存必须是大于 0 的整数，留空表示不限量', '库存超出上限')
      : undefined,
  picture: ({ picture, dropsPicture }: ProductFields, hadPicture: boolean) =>
    picture || (hadPicture && !dropsPicture) ? undefined : '请上传商品图片',
} as const

export type FieldName = keyof typeof RULES
type Faults = Readonly<Partial<Record<FieldName, string>>>

/** Long enough for a tap to end. */
const TAP_MS = 250

export function createProductForm({ product, kept }: ProductOffer, done: (draft: ProductDraft) => void) {
  const { state } = kept
  const faults = stateHolder<Faults>({})
  const current = product?.imageUrl.trim() ?? ''
  const judge = (name: FieldName) => RULES[name](state.get(), current !== '')
  const check = (name: FieldName) => faults.patch({ [name]: judge(name) })

  return {
    state: state as Watchable<ProductFields>,
    faults: faults as Watchable<Faults>,
    write: state.patch as (fields: Partial<ProductFields>) => void,
    /**
     * Checks a field that loses the focus. This waits until the tap has ended: a new error message moves the form, and
     * the tap would miss its target.
     */
    leave: (name: FieldName) => void setTimeout(() => check(name), TAP_MS),
    /** The product's saved picture, unless the user has replaced or removed it. */
    currentPicture: ({ picture, dropsPicture }: ProductFields) => (picture || dropsPicture ? '' : current),

    async choosePicture() {
      try {
        const picked = await pickImage('gallery', { maxWidth: 1800, maxHeight: 2400, quality: 92 })
        const crop = { title: '裁剪商品图片', ratios: [3 / 4], maxWidth: 1200, maxHeight: 1600, quality: 90 } as const
        const picture = picked && (await cropImage(picked, crop))
        if (!picture) return
        state.patch({ picture, dropsPicture: false })
        check('picture')
      } catch (error) {
        tellFailure(error, '商品图片处理失败，请重试', showToast)
      }
    },

    /** Removes a new picture first, which brings back the saved one. */
    removePicture() {
      state.patch(state.get().picture ? { picture: undefined } : { dropsPicture: true })
      check('picture')
    },

    /** Returns the first field that the user has to correct. */
    submit(): FieldName | undefined {
      const names = Object.keys(RULES) as FieldName[]
      for (const name of names) check(name)
      const wrong = names.find(judge)
      if (wrong) {
        showToast(judge(wrong) ?? '')
        return wrong
      }
      const { price, stock, sent: _, ...fields } = state.get()
      done({
        ...fields,
        name: fields.name.trim(),
        description: fields.description.trim(),
        deliveryContent: fields.deliveryContent.trim(),
        priceCoins: Number(price),
        stock: parseWhole(stock.trim()) ?? null,
      })
    },
  }
}

export type ProductForm = ReturnType<typeof createProductForm>
