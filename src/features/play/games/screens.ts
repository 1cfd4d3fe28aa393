/*
 * Maps a route path to a page loaded through a dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simGomokuCenter': lazyScreen(() => import('./GameCentrePage')),
} satisfies Screens
