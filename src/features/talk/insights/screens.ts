import { later, type Screens } from '@/core/router'

export default {
  '/characterInsight': later(() => import('./CharacterInsightPage')),
  '/generationArchive': later(() => import('./GenerationArchivePage')),
} satisfies Screens
