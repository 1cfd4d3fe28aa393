/*
 * Registers the board's route, whose page is imported on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/modelActivityLeaderboard': lazyScreen(() => import('./AgentActivityPage')),
} satisfies Screens
