import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/characterInsight': lazyScreen(() => import('./CharacterInsightPage')),
  '/generationArchive': lazyScreen(() => import('./GenerationArchivePage')),
} satisfies Screens
