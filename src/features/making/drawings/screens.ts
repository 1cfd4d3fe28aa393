import { later, type Screens } from '@/core/router'

export default {
  '/createImage': later(() => import('./ImageCreationPage')),
  '/imageTasks': later(() => import('./ImageTaskHistoryPage')),
} satisfies Screens
