import { apiErrorTextOr, hasCode } from '@/core/api'
import type { AsyncHolder } from '@/core/holders'
import { parseJson } from '@/core/json'
import { perUser } from '@/core/perUser'
import { type Page, rememberUserPage } from '@/core/router'
import { type KeptForm, openKeptForm } from '@/shared/keptForm'
import { createRepeatable, removeSurely, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import type { ConfirmSheetProps } from '@/ui/sheets'
import {
  createProduct,
  delistProduct,
  enterStore,
  fetchSales,
  fetchStoreHome,
  type ProductBody,
  relistProduct,
  saveShopProfile,
  updateProduct,
  uploadProductPicture,
} from '../api'
import { type Busy, createGate } from '../busy'
import { defaultCategories } from '../records/category'
import { isActiveSeller, type MicroStoreHome, type ShopProfile } from '../records/home'
import type { MicroOrder } from '../records/order'
import type { MicroProduct } from '../records/product'
import {
  type ProductDraft,
  type ProductFields,
  type ProductOffer,
  productFields,
  type SentProduct,
} from './productForm'

export interface MyShopDialogs {
  confirm(question: ConfirmSheetProps): Promise<boolean>
  /** Resolves to true if the user went to get more coins. */
  showCopperShort(message: string): Promise<boolean>
  askProduct(offer: ProductOffer): Promise<ProductDraft | undefined>
  askProfile(kept: KeptForm<ShopProfile>): Promise<ShopProfile | undefined>
  /** Resolves to the order that the user wants to see. */
  showSales(sales: readonly MicroOrder[]): Promise<MicroOrder | undefined>
}

interface MyShopInputs {
  page: Pick<Page, 'alive'>
  busy: Busy
  home: AsyncHolder<MicroStoreHome>
  dialogs: MyShopDialogs
  openOrder(order: MicroOrder): Promise<void>
}

/**
 * Creates products and returns their ids. After a lost answer, a product isn't created twice, not even at the next
 * visit.
 */
const publishing = perUser(() => createRepeatable<string>())

/**
 * This request has no id by which the service could recognize a repeat. After a lost answer, the app checks whether the
 * shop is open before it pays again.
 */
const entering = perUser(() => createRepeatable<unknown>())

const sentPictures = new WeakMap<File, string>()

async function bodyOf({ picture, dropsPicture, ...product }: ProductDraft): Promise<ProductBody> {
  if (!picture) return dropsPicture ? { ...product, removeImage: true } : product
  const imageUrl = sentPictures.get(picture) ?? (await uploadProductPicture(picture))
  sentPictures.set(picture, imageUrl)
  return { ...product, imageUrl }
}

type Sought = Pick<SentProduct, 'key' | 'knownIds' | 'madeId'>

const bodyIn = ({ key }: Sought) => parseJson(key) as ProductBody

function findSent(sent: Sought, products: readonly MicroProduct[]) {
  const { name, description } = bodyIn(sent)
  const isSent = (one: MicroProduct) =>
    !sent.knownIds.includes(one.id) && one.name === name && one.description === description
  return products.find((one) => (sent.madeId ? one.id === sent.madeId : isSent(one)))
}

const lookFor = (sent: Sought) => async () => findSent(sent, (await fetchStoreHome()).myProducts)?.id

/** The user's own shop: opening it, and what it sells. */
export function createMyShop({ page, busy, home, dialogs, openOrder }: MyShopInputs) {
  /** Ignores further taps while a sheet is open or being loaded. */
  const ask = createGate()
  const delistOnce = removeSurely(delistProduct)
  const relistOnce = createGate()

  /**
   * Returns true on success. Always loads the home again: after a failure, too, the service may have carried out the
   * request.
   */
  async function act(
    send: () => Promise<unknown>,
    done: string,
    fallback: string,
    tell = (error: unknown) => tellFailure(error, fallback, showToast),
  ): Promise<boolean> {
    return busy.run(async () => {
      try {
        await send()
        await home.refresh()
        showToast(done)
        return true
      } catch (error) {
        void home.refresh()
        tell(error)
        return false
      }
    })
  }

  /** Opens a form again until it was saved or closed, or until the user has left the page. */
  async function fillIn<F extends object, D>(
    key: string,
    saved: F,
    askFor: (kept: KeptForm<F>) => Promise<D | undefined>,
    save: (draft: D, kept: KeptForm<F>) => Promise<boolean>,
  ) {
    const opened = await ask(async () => {
      const kept = await openKeptForm(`micro-store ${key}`, saved)
      return { kept, draft: await askFor(kept) }
    })
    if (!opened) return
    const { kept } = opened
    let { draft } = opened
    while (draft && page.alive) {
      kept.restored.close()
      const isThere = rememberUserPage()
      if (await save(draft, kept)) {
        await kept.forget()
        break
      }
      draft = isThere() ? await ask(() => askFor(kept)) : undefined
    }
    kept.close()
  }

  async function showCopperShort(message: string) {
    if (await dialogs.showCopperShort(message)) void home.refresh()
  }

  /** Empties the form if its product has been created after all. Otherwise the user would create it a second time. */
  function clearArrived({ state: form, restored }: KeptForm<ProductFields>, blank: ProductFields) {
    const { sent, ...fields } = form.get()
    const isAsSent = (name: 'name' | 'description' | 'deliveryContent') =>
      sent && bodyIn(sent)[name] === fields[name].trim()
    if (!sent || !isAsSent('name') || !isAsSent('description') || !isAsSent('deliveryContent')) return
    if (!findSent(sent, home.state.get().value?.myProducts ?? [])) return
    restored.close()
    form.set(blank)
    showToast('上次的商品已提交审核')
  }

  async function publish(draft: ProductDraft, { state: form }: KeptForm<ProductFields>) {
    const body = await bodyOf(draft)
    const { sent } = form.get()
    // the user has discarded the form, or the app was restarted after the request
    if (!sent) publishing.forget()
    else if (!publishing.findOpen()) publishing.resume(sent, () => createProduct(bodyIn(sent)), lookFor(sent))

    const key = JSON.stringify(body)
    const knownIds = sent?.knownIds ?? home.state.get().value?.myProducts.map(({ id }) => id) ?? []
    let madeId = sent?.madeId
    const keepSent = () => {
      const open = publishing.findOpen()
      form.set((fields) => ({ ...fields, sent: open && { ...open, knownIds, madeId } }))
    }
    try {
      const changed = await publishing.settle(key, async (made) => {
        madeId = made
        keepSent()
        await setSurely(() => updateProduct(made, body))
        return made
      })
      if (changed) return
      madeId = undefined
      const making = publishing.run(key, () => createProduct(body), lookFor({ key, knownIds }))
      keepSent()
      await making
    } finally {
      keepSent()
    }
  }

  return {
    open: () =>
      ask(async () => {
        const isShort = () => {
          const { copperBalance = 0, entryFeeCopperCoins = 0 } = home.state.get().value ?? {}
          return copperBalance < entryFeeCopperCoins
        }
        // the balance may be outdated: load it again before telling the user that it is too low
        if (isShort()) await busy.run(home.refresh)
        const { value } = home.state.get()
        if (!value || !page.alive) return
        const { copperBalance: balance, entryFeeCopperCoins: fee } = value
        if (balance < fee) return showCopperShort(`入驻需要 ${fee} 铜币，当前余额 ${balance}`)
        const isConfirmed = await dialogs.confirm({
          title: '入驻微聊商店',
          message: `支付 ${fee} 铜币后即可长期发布和管理商品，入驻金不退还。商品交易仍使用微聊虚拟币。`,
          confirmLabel: '确认支付',
          confirmTestId: 'micro-entry-pay',
          icon: 'storefront',
          destructive: false,
        })
        if (!isConfirmed || !page.alive) return
        await act(
          () => entering.run('', enterStore, async () => isActiveSeller(await fetchStoreHome())),
          '入驻成功，现在可以发布商品了',
          '入驻失败',
          (error) => {
            if (hasCode(error, 40203)) void showCopperShort(apiErrorTextOr(error, ''))
            else tellFailure(error, '入驻失败', showToast)
          },
        )
      }),

    /** Creates a new product if none is given. */
    async editProduct(product?: MicroProduct) {
      const known = home.state.get().value?.categories ?? []
      const categories = known.length > 0 ? known : defaultCategories
      const saved = productFields({ product, categories })
      await fillIn(
        `product ${product?.id ?? ''}`,
        saved,
        (kept) => {
          if (!product) clearArrived(kept, saved)
          return dialogs.askProduct({ product, categories, kept })
        },
        (draft, kept) =>
          product
            ? act(
                async () => {
                  const body = await bodyOf(draft)
                  await setSurely(() => updateProduct(product.id, body))
                },
                '修改已提交审核',
                '商品保存失败',
              )
            : act(() => publish(draft, kept), '商品已提交审核', '商品保存失败'),
      )
    },

    async delist({ id }: MicroProduct) {
      const isConfirmed = await dialogs.confirm({
        title: '下架商品',
        message: '下架后不会影响已有订单，已购买用户仍能查看商品内容。',
        confirmLabel: '确认下架',
        icon: 'remove_shopping_cart',
      })
      if (isConfirmed && page.alive) await act(() => delistOnce(id), '商品已下架', '下架失败')
    },

    relist: ({ id }: MicroProduct) =>
      relistOnce(() => act(() => setSurely(() => relistProduct(id)), '商品已重新上架', '上架失败')),

    async editProfile({ shopName, shopIntro }: ShopProfile) {
      await fillIn('profile', { shopName, shopIntro }, dialogs.askProfile, (draft) =>
        act(() => setSurely(() => saveShopProfile(draft)), '店铺资料已更新', '店铺资料保存失败'),
      )
    },

    async showSales() {
      const chosen = await ask(async () => {
        try {
          // a sale also changes the stock and the total that are shown below the list
          void home.renewQuietly()
          const sales = await fetchSales()
          return page.alive ? await dialogs.showSales(sales) : undefined
        } catch (error) {
          if (page.alive) tellFailure(error, '销售记录加载失败', showToast)
        }
      })
      if (chosen && page.alive) await openOrder(chosen)
    },
  }
}

export type MyShop = ReturnType<typeof createMyShop>
