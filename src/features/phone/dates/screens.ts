/*
 * Maps two route paths to the date pages, each loaded by dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simDate': lazyScreen(() => import('./map/DatesHomePage')),
  '/simDateSession': lazyScreen(() => import('./session/DateSessionPage')),
} satisfies Screens
