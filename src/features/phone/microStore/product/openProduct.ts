import { type Page, router, usePage, usePageResult } from '@/core/router'
import type { MicroProduct, MicroProductActionRequest } from '../records/product'

export const openProduct = (product: MicroProduct): void =>
  void router.push('/simMicroProduct', { productId: product.id, product })

/** Calls `take` with what the user has chosen on a product's page, also if a shop or the search was in between. */
export function useChosenProduct(take: (request: MicroProductActionRequest) => void) {
  usePageResult('/simMicroProduct', take)
  usePageResult('/simMicroShop', take)
  usePageResult('/simMicroSearch', take)
}

/**
 * Closes the page with the user's choice. The pages below pass it on until it reaches the store, which makes the
 * purchase.
 */
export function handOn(page: Pick<Page, 'close'>, request: MicroProductActionRequest) {
  if (router.canPop()) page.close(request)
  // the page was opened directly by its URL, so there is no store behind it
  else router.replace('/simMicroStore', { request })
}

/** For pages between the store and a product: passes the user's choice on to the store. */
export function useHandingOn() {
  const page = usePage()
  useChosenProduct((request) => handOn(page, request))
}
