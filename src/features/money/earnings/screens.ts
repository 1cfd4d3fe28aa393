/*
 * Maps the earnings path to its page, loaded on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/creatorRewards': lazyScreen(() => import('./CreatorRewardsPage')),
} satisfies Screens
