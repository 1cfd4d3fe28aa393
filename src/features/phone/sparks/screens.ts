/*
 * Registers the spark page under its route and loads its code on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVSpark': lazyScreen(() => import('./ChatSparkPage')),
} satisfies Screens
