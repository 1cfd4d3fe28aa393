/*
 * Maps the ranking route to its page, loaded by dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/rank': lazyScreen(() => import('./RankingsPage')),
} satisfies Screens
