import { later, type Screens } from '@/core/router'

export default {
  '/dezIVCheckIn': later(() => import('./CheckupPage')),
} satisfies Screens
