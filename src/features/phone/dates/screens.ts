import { later, type Screens } from '@/core/router'

export default {
  '/simDate': later(() => import('./map/DatesHomePage')),
  '/simDateSession': later(() => import('./session/DateSessionPage')),
} satisfies Screens
