import { later, type Screens } from '@/core/router'

export default {
  '/stories/chat/:conversationId': later(() => import('./play/view/StoryChatPage')),
} satisfies Screens
