/*
 * Maps the two guide paths to lazily imported pages.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/newcomerGuide': lazyScreen(() => import('./NewcomerGuidePage')),
  '/userGuide': lazyScreen(() => import('./UserGuideScreen')),
} satisfies Screens
