import { later, type Screens } from '@/core/router'

export default { '/my': later(() => import('./MyPage')) } satisfies Screens
