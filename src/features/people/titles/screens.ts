import { later, type Screens } from '@/core/router'

export default { '/titleCenter': later(() => import('./TitlesPage')) } satisfies Screens
