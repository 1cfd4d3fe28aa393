import { later, type Screens } from '@/core/router'

export default {
  '/recharge': later(() => import('./RechargePage')),
} satisfies Screens
