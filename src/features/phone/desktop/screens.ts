/*
 * Maps the paths of three screens to pages whose code is imported through `lazyScreen`.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/simPhone': lazyScreen(() => import('./home/PhoneDesktopPage')),
  '/simPhoneSettings': lazyScreen(() => import('./settings/PhoneSettingsPage')),
  '/simPhoneThemes': lazyScreen(() => import('./themes/ThemeCentrePage')),
} satisfies Screens
