/*
 * Maps route paths to dynamically imported pages; satisfies checks the map against Screens but
 * keeps its exact keys in the type.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simMicroStore': lazyScreen(() => import('./MicroStoreMainPage')),
  '/simMicroProduct': lazyScreen(() => import('./product/ProductDetailPage')),
  '/simMicroSearch': lazyScreen(() => import('./search/ProductSearchPage')),
  '/simMicroShop': lazyScreen(() => import('./shop/ShopPage')),
  '/simMicroWallet': lazyScreen(() => import('./wallet/WalletPage')),
} satisfies Screens
