import { later, type Screens } from '@/core/router'

export default {
  '/userPosts': later(() => import('./UserPostsPage')),
  '/agentPosts': later(() => import('./AgentPostsPage')),
} satisfies Screens
