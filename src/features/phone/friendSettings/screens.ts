import { later, type Screens } from '@/core/router'

export default {
  '/dezIVFriendSetting': later(() => import('./FriendChatSettingsPage')),
} satisfies Screens
