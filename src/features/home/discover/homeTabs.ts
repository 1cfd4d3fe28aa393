import { later } from '@/core/router'
import type { HomeTabs } from '@/shared/homeTabs'

export default { square: later(() => import('./DiscoverPage')) } satisfies HomeTabs
