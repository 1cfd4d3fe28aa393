/*
 * Registers the route of the wish board, whose page is imported lazily.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/featureWishes': lazyScreen(() => import('./WishBoardPage')),
} satisfies Screens
