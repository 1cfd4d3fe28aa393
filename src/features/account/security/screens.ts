import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/forgotPassword': lazyScreen(() => import('./ResetPasswordPage')),
  '/setPasswordBySms': lazyScreen(() => import('./SetPasswordPage')),
  '/changePassword': lazyScreen(() => import('./PasswordChangePage')),
  '/changePhone': lazyScreen(() => import('./ChangePhonePage')),
  '/blockedUsers': lazyScreen(() => import('./BlockedUsersPage')),
} satisfies Screens
