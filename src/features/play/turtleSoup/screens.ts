import { later, type Screens } from '@/core/router'

export default {
  '/simTurtleSoup': later(() => import('./TurtleSoupLobbyPage')),
  '/simTurtleSoupGame': later(() => import('./TurtleSoupGamePage')),
} satisfies Screens
