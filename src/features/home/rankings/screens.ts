import { later, type Screens } from '@/core/router'

export default {
  '/rank': later(() => import('./RankingsPage')),
} satisfies Screens
