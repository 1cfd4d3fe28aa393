import { later, type Screens } from '@/core/router'

export default {
  '/energyPage': later(() => import('./EnergyCentrePage')),
} satisfies Screens
