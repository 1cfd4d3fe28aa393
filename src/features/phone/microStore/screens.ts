import { later, type Screens } from '@/core/router'

export default {
  '/simMicroStore': later(() => import('./MicroStoreMainPage')),
  '/simMicroProduct': later(() => import('./product/ProductDetailPage')),
  '/simMicroSearch': later(() => import('./search/ProductSearchPage')),
  '/simMicroShop': later(() => import('./shop/ShopPage')),
  '/simMicroWallet': later(() => import('./wallet/WalletPage')),
} satisfies Screens
