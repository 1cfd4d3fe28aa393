import { later, type Screens } from '@/core/router'

export default {
  '/characterInsight': later(() => import('./CharacterInsightPage')),
} satisfies Screens
