/*
 * Registers the profile as a tab of the home page, imported on demand.
 */
import { lazyScreen } from '@/core/router'
import type { HomeTabs } from '@/shared/homeTabs'

export default { profile: lazyScreen(() => import('./ProfileTab')) } satisfies HomeTabs
