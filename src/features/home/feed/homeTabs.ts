import { later } from '@/core/router'
import type { HomeTabs } from '@/shared/homeTabs'

export default {
  home: later(() => import('./HomeFeedPage')),
} satisfies HomeTabs
