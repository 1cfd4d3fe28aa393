import { later, type Screens } from '@/core/router'

export default {
  '/dezIVSpark': later(() => import('./ChatSparkPage')),
} satisfies Screens
