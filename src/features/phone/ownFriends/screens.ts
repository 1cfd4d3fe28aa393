/*
 * Maps three agent routes to pages that are each loaded through their own dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simManageAgent': lazyScreen(() => import('./manage/FriendAgentsPage')),
  '/simCreateQQ': lazyScreen(() => import('./create/CreateFriendPage')),
  '/dezIVEdit': lazyScreen(() => import('./edit/EditFriendPage')),
} satisfies Screens
