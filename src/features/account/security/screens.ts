import { later, type Screens } from '@/core/router'

export default {
  '/forgotPassword': later(() => import('./ResetPasswordPage')),
  '/setPasswordBySms': later(() => import('./SetPasswordPage')),
  '/changePassword': later(() => import('./PasswordChangePage')),
  '/changePhone': later(() => import('./ChangePhonePage')),
  '/blockedUsers': later(() => import('./BlockedUsersPage')),
} satisfies Screens
