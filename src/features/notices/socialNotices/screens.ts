/*
 * Maps two notice paths to pages whose code loads on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/commentNoticePage': lazyScreen(() => import('./CommentNoticesPage')),
  '/likeListPage': lazyScreen(() => import('./LikeNoticesPage')),
} satisfies Screens
