/*
 * Opens the promotion page under its address and loads its code on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/freeEnergy': lazyScreen(() => import('./PromoVideoPage')),
} satisfies Screens
