/*
 * Maps two paths to pages whose code loads on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/createImage': lazyScreen(() => import('./ImageCreationPage')),
  '/imageTasks': lazyScreen(() => import('./ImageTaskHistoryPage')),
} satisfies Screens
