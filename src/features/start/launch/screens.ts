import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/': lazyScreen(() => import('./LaunchScreen')),
} satisfies Screens
