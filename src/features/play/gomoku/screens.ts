import { later, type Screens } from '@/core/router'

export default {
  '/simGomokuLobby': later(() => import('./GomokuLobbyPage')),
  '/simGomokuMatch': later(() => import('./GomokuMatchPage')),
  '/simGomokuReplay': later(() => import('./GomokuReplayPage')),
} satisfies Screens
