import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/recharge': lazyScreen(() => import('./RechargePage')),
} satisfies Screens
