import { later, type Screens } from '@/core/router'

export default {
  '/followPage': later(() => import('./FollowListPage')),
  '/fanPage': later(() => import('./FansPage')),
  '/followNoticePage': later(() => import('./FollowNoticesPage')),
} satisfies Screens
