/*
 * Maps '/store' to a screen whose code is imported on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/store': lazyScreen(() => import('./StoreScreen')),
} satisfies Screens
