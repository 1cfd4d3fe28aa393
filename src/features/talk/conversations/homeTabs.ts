import { later } from '@/core/router'
import type { HomeTabs } from '@/shared/homeTabs'

export default {
  messages: later(() => import('./list/MessagesTab')),
} satisfies HomeTabs
