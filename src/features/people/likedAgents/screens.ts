import { later, type Screens } from '@/core/router'

export default { '/myLike': later(() => import('./LikedAgentsPage')) } satisfies Screens
