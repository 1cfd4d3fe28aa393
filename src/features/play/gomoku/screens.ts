/*
 * Connects three paths with pages whose modules are dynamically imported, checked against
 * `Screens`.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simGomokuLobby': lazyScreen(() => import('./GomokuLobbyPage')),
  '/simGomokuMatch': lazyScreen(() => import('./GomokuMatchPage')),
  '/simGomokuReplay': lazyScreen(() => import('./GomokuReplayPage')),
} satisfies Screens
