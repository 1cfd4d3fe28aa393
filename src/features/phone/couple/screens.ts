/*
 * Maps one route to the romance page, whose module is imported lazily.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVRomance': lazyScreen(() => import('./RomancePage')),
} satisfies Screens
