import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simPhoneSms': lazyScreen(() => import('./SmsListPage')),
  '/simPhoneSmsThread': lazyScreen(() => import('./SmsThreadPage')),
} satisfies Screens
