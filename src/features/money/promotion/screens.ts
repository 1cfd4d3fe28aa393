import { later, type Screens } from '@/core/router'

export default {
  '/freeEnergy': later(() => import('./PromoVideoPage')),
} satisfies Screens
