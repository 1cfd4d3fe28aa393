import { later, type Screens } from '@/core/router'

export default {
  '/simPhone': later(() => import('./home/PhoneDesktopPage')),
  '/simPhoneSettings': later(() => import('./settings/PhoneSettingsPage')),
  '/simPhoneThemes': later(() => import('./themes/ThemeCentrePage')),
} satisfies Screens
