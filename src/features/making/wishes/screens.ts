import { later, type Screens } from '@/core/router'

export default {
  '/featureWishes': later(() => import('./WishBoardPage')),
} satisfies Screens
