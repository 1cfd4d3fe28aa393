/*
 * Maps the routes of the three follow lists to pages that load on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/followPage': lazyScreen(() => import('./FollowListPage')),
  '/fanPage': lazyScreen(() => import('./FansPage')),
  '/followNoticePage': lazyScreen(() => import('./FollowNoticesPage')),
} satisfies Screens
