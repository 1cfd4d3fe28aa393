import { later, type Screens } from '@/core/router'

export default {
  '/dezIVAiCall': later(() => import('./view/CallPage')),
  '/simPhoneAiCall': later(() => import('./view/CallPage')),
  '/simPhoneOutgoingCall': later(() => import('./dialling/OutgoingCallPage')),
} satisfies Screens
