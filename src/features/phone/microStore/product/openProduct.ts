import { type Page, router } from '@/core/router'
import type { MicroProduct, MicroProductActionRequest } from '../records/product'

/** Answers what the user wants to do with it. */
export const openProduct = (product: MicroProduct): Promise<MicroProductActionRequest | undefined> =>
  router.push<MicroProductActionRequest>('/simMicroProduct', { productId: product.id, product })

/**
 * For pages between the store and a product, which buy nothing themselves: what was chosen further on closes them too,
 * and so reaches the store.
 */
export function handOn(page: Pick<Page, 'alive' | 'close'>, request: MicroProductActionRequest | undefined) {
  if (!request || !page.alive) return
  if (router.canPop()) page.close(request)
  // a reload left this page alone, and nobody waits for its answer
  else router.replace('/simMicroStore', { request })
}

/** What a tap on a product does on such a page. */
export const productOpener = (page: Pick<Page, 'alive' | 'close'>) => async (product: MicroProduct) =>
  handOn(page, await openProduct(product))
