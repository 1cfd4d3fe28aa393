import { type Page, router, usePage, usePageResult } from '@/core/router'
import type { MicroProduct, MicroProductActionRequest } from '../records/product'

export const openProduct = (product: MicroProduct): void =>
  void router.push('/simMicroProduct', { productId: product.id, product })

/** Hears what was chosen on a page of a product, however many pages lay between. */
export function useChosenProduct(take: (request: MicroProductActionRequest) => void) {
  usePageResult('/simMicroProduct', take)
  usePageResult('/simMicroShop', take)
  usePageResult('/simMicroSearch', take)
}

/** What is chosen closes the page, and so reaches the store: only that buys. */
export function handOn(page: Pick<Page, 'close'>, request: MicroProductActionRequest) {
  if (router.canPop()) page.close(request)
  // opened by its address
  else router.replace('/simMicroStore', { request })
}

/** For pages between the store and a product, which buy nothing themselves. */
export function useHandingOn() {
  const page = usePage()
  useChosenProduct((request) => handOn(page, request))
}
