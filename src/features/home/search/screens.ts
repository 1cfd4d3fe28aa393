import { later, type Screens } from '@/core/router'

export default {
  '/searchPage': later(() => import('./SearchPage')),
} satisfies Screens
