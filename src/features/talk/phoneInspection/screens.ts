/*
 * Registers the phone inspection route, with its page imported on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/phoneInspection': lazyScreen(() => import('./PhoneInspectionPage')),
} satisfies Screens
