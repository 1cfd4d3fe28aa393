import { later, type Screens } from '@/core/router'

export default {
  '/simPhoneDialer': later(() => import('./PhoneAppPage')),
} satisfies Screens
