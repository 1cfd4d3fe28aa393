/*
 * Maps the search page's path to code imported on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/searchPage': lazyScreen(() => import('./SearchPage')),
} satisfies Screens
