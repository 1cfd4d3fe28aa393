/*
 * Provides the messages tab as a screen with a dynamic import.
 */
import { lazyScreen } from '@/core/router'
import type { HomeTabs } from '@/shared/homeTabs'

export default {
  messages: lazyScreen(() => import('./list/MessagesTab')),
} satisfies HomeTabs
