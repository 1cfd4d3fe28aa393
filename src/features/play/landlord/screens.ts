/*
 * Ties two routes to pages whose modules load only on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simDoudizhuLobby': lazyScreen(() => import('./LandlordLobbyPage')),
  '/simDoudizhuTable': lazyScreen(() => import('./LandlordTablePage')),
} satisfies Screens
