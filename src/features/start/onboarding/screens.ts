import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/guide': lazyScreen(() => import('./OnboardingScreen')),
} satisfies Screens
