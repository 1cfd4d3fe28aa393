import { later, type Screens } from '@/core/router'

export default {
  '/creatorCenter': later(() => import('./CreationHubPage')),
} satisfies Screens
