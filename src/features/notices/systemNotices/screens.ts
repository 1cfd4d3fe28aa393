import { later, type Screens } from '@/core/router'

export default {
  '/systemMessage': later(() => import('./SystemMessagesPage')),
} satisfies Screens
