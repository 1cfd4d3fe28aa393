/*
 * Maps both routes to pages that are loaded on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simUndercover': lazyScreen(() => import('./MindCaseLobbyPage')),
  '/simUndercoverGame': lazyScreen(() => import('./MindCasePlayPage')),
} satisfies Screens
