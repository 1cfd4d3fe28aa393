import { later, type Screens } from '@/core/router'

export default { '/authorPage': later(() => import('./AuthorPage')) } satisfies Screens
