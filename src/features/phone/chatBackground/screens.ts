/*
 * Maps the route of an agent's chat background to its lazily imported page.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVChatBackground': lazyScreen(() => import('./ChatBackgroundPage')),
} satisfies Screens
