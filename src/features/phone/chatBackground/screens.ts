import { later, type Screens } from '@/core/router'

export default {
  '/dezIVChatBackground': later(() => import('./ChatBackgroundPage')),
} satisfies Screens
