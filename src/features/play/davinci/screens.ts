import { later, type Screens } from '@/core/router'

export default {
  '/simDavinci': later(() => import('./DavinciLobbyPage')),
  '/simDavinciMatch': later(() => import('./DavinciMatchPage')),
} satisfies Screens
