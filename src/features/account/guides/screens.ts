import { later, type Screens } from '@/core/router'

export default {
  '/newcomerGuide': later(() => import('./NewcomerGuidePage')),
  '/userGuide': later(() => import('./UserGuideScreen')),
} satisfies Screens
