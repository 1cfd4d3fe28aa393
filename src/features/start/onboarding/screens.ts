import { later, type Screens } from '@/core/router'

export default {
  '/guide': later(() => import('./OnboardingScreen')),
} satisfies Screens
