/*
 * Supplies the home tab, its page loaded through a dynamic import.
 */
import { lazyScreen } from '@/core/router'
import type { HomeTabs } from '@/shared/homeTabs'

export default {
  home: lazyScreen(() => import('./HomeFeedPage')),
} satisfies HomeTabs
