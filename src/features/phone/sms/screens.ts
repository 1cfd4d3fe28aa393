import { later, type Screens } from '@/core/router'

export default {
  '/simPhoneSms': later(() => import('./SmsListPage')),
  '/simPhoneSmsThread': later(() => import('./SmsThreadPage')),
} satisfies Screens
