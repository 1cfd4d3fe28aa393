import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVFriendSetting': lazyScreen(() => import('./FriendChatSettingsPage')),
} satisfies Screens
