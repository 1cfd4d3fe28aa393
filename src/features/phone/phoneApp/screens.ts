/*
 * Maps the dialer's route to its page, which is loaded lazily.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simPhoneDialer': lazyScreen(() => import('./PhoneAppPage')),
} satisfies Screens
