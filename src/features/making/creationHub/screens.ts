import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/creatorCenter': lazyScreen(() => import('./CreationHubPage')),
} satisfies Screens
