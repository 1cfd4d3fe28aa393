import { later, type Screens } from '@/core/router'

export default {
  '/creatorRewards': later(() => import('./CreatorRewardsPage')),
} satisfies Screens
