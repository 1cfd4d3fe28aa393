/*
 * Registers the checkup page under its route and loads it lazily.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVCheckIn': lazyScreen(() => import('./CheckupPage')),
} satisfies Screens
