import { later, type Screens } from '@/core/router'

export default {
  '/loginPage': later(() => import('./SignInPage')),
} satisfies Screens
