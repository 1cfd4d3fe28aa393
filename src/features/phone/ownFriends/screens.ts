import { later, type Screens } from '@/core/router'

export default {
  '/simManageAgent': later(() => import('./manage/FriendAgentsPage')),
} satisfies Screens
