import { later, type Screens } from '@/core/router'

export default {
  '/simUndercover': later(() => import('./MindCaseLobbyPage')),
  '/simUndercoverGame': later(() => import('./MindCasePlayPage')),
} satisfies Screens
