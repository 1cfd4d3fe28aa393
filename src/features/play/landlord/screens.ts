import { later, type Screens } from '@/core/router'

export default {
  '/simDoudizhuLobby': later(() => import('./LandlordLobbyPage')),
  '/simDoudizhuTable': later(() => import('./LandlordTablePage')),
} satisfies Screens
