/*
 * Loads the page behind `/my` through a dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/my': lazyScreen(() => import('./MyPage')) } satisfies Screens
