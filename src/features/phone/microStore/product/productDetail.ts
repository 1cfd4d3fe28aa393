import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { showToast } from '@/ui/feedback'
import { findProduct } from '../api'
import {
  isSoldOut,
  type MicroProduct,
  type MicroProductAction,
  type MicroProductActionRequest,
  mostPieces,
} from '../records/product'

interface ProductDetail {
  readonly product: MicroProduct | undefined
  readonly loading: boolean
  /** Shown if there is no product. */
  readonly error: string
  readonly quantity: number
}

/** The state of a product's page. It makes no purchases itself, but calls `close` with what the user wants to do. */
export function createProductDetail(
  productId: string,
  given: MicroProduct | undefined,
  close: (request: MicroProductActionRequest) => void,
) {
  const state = stateHolder<ProductDetail>({ product: given, loading: !given, error: '', quantity: 1 })

  async function refresh() {
    const show = (found: MicroProduct | undefined, error: string) =>
      state.set((now) => {
        const product = found ?? now.product
        // there may be fewer left than the user has chosen meanwhile
        const quantity = product ? Math.min(now.quantity, mostPieces(product)) : 1
        return { product, quantity, loading: false, error }
      })
    try {
      show(await findProduct(productId), '商品不存在或已下架')
    } catch (error) {
      show(undefined, apiErrorTextOr(error, '这件商品可能已经下架了'))
    }
  }
  void refresh()

  return {
    state: state as Watchable<ProductDetail>,
    setQuantity: (quantity: number) => state.patch({ quantity }),

    choose(action: MicroProductAction) {
      const { product, quantity } = state.get()
      if (!product) return
      if (isSoldOut(product)) return showToast('这件商品已经卖完了')
      haptic()
      close({ action, product, quantity })
    },
  }
}
