/*
 * Maps both routes to pages that are loaded on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simTurtleSoup': lazyScreen(() => import('./TurtleSoupLobbyPage')),
  '/simTurtleSoupGame': lazyScreen(() => import('./TurtleSoupGamePage')),
} satisfies Screens
