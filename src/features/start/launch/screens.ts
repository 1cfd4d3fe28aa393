import { later, type Screens } from '@/core/router'

export default {
  '/': later(() => import('./LaunchScreen')),
} satisfies Screens
