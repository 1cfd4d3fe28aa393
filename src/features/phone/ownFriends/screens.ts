import { later, type Screens } from '@/core/router'

export default {
  '/simManageAgent': later(() => import('./manage/FriendAgentsPage')),
  '/simCreateQQ': later(() => import('./create/CreateFriendPage')),
  '/dezIVEdit': later(() => import('./edit/EditFriendPage')),
} satisfies Screens
