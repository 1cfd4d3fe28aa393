import { later, type Screens } from '@/core/router'

export default {
  '/commentNoticePage': later(() => import('./CommentNoticesPage')),
  '/likeListPage': later(() => import('./LikeNoticesPage')),
} satisfies Screens
