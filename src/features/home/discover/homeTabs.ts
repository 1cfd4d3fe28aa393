/*
 * Adds the square to the home tabs, importing its page on demand.
 */
import { lazyScreen } from '@/core/router'
import type { HomeTabs } from '@/shared/homeTabs'

export default { square: lazyScreen(() => import('./DiscoverPage')) } satisfies HomeTabs
