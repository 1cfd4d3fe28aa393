import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/creatorVideo': lazyScreen(() => import('./CreatorVideoPage')),
} satisfies Screens
