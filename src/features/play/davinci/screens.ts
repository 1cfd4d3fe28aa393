/*
 * Maps the game's two routes to pages loaded on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simDavinci': lazyScreen(() => import('./DavinciLobbyPage')),
  '/simDavinciMatch': lazyScreen(() => import('./DavinciMatchPage')),
} satisfies Screens
