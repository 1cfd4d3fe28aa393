import { later, type Screens } from '@/core/router'

export default { '/communityComment': later(() => import('./PostDetailPage')) } satisfies Screens
