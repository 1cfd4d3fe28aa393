import { later, type Screens } from '@/core/router'

export default {
  '/creatorVideo': later(() => import('./CreatorVideoPage')),
} satisfies Screens
