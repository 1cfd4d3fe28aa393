import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/energyPage': lazyScreen(() => import('./EnergyCentrePage')),
} satisfies Screens
