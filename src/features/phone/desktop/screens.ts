import { later, type Screens } from '@/core/router'

export default {
  '/simPhone': later(() => import('./home/PhoneDesktopPage')),
  '/simPhoneThemes': later(() => import('./themes/ThemeCentrePage')),
} satisfies Screens
