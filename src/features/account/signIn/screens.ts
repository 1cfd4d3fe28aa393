/*
 * Connects the login path to its page, which loads on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/loginPage': lazyScreen(() => import('./SignInPage')),
} satisfies Screens
