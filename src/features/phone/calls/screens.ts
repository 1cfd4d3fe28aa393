/*
 * Maps call paths to lazily loaded pages; both AI call paths share one page.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVAiCall': lazyScreen(() => import('./view/CallPage')),
  '/simPhoneAiCall': lazyScreen(() => import('./view/CallPage')),
  '/simPhoneOutgoingCall': lazyScreen(() => import('./dialling/OutgoingCallPage')),
} satisfies Screens
