import { later, type Screens } from '@/core/router'

export default {
  '/modelActivityLeaderboard': later(() => import('./AgentActivityPage')),
} satisfies Screens
