/*
 * Maps two paths to pages that are imported through callbacks.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/userPosts': lazyScreen(() => import('./UserPostsPage')),
  '/agentPosts': lazyScreen(() => import('./AgentPostsPage')),
} satisfies Screens
