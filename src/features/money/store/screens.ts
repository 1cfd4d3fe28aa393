import { later, type Screens } from '@/core/router'

export default {
  '/store': later(() => import('./StoreScreen')),
} satisfies Screens
