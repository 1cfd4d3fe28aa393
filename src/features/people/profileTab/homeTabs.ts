import { later } from '@/core/router'
import type { HomeTabs } from '@/shared/homeTabs'

export default { profile: later(() => import('./ProfileTab')) } satisfies HomeTabs
