import { later, type Screens } from '@/core/router'

export default {
  '/simGomokuCenter': later(() => import('./GameCentrePage')),
} satisfies Screens
