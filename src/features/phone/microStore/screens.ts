import { later, type Screens } from '@/core/router'

export default {
  '/simMicroStore': later(() => import('./MicroStoreMainPage')),
  '/simMicroProduct': later(() => import('./product/ProductDetailPage')),
} satisfies Screens
