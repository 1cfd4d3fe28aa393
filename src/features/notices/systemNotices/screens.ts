/*
 * Registers the system message page through a dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/systemMessage': lazyScreen(() => import('./SystemMessagesPage')),
} satisfies Screens
