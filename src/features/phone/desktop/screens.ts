import { later, type Screens } from '@/core/router'

export default { '/simPhone': later(() => import('./home/PhoneDesktopPage')) } satisfies Screens
