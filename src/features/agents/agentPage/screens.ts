import { lazyScreen, type Screens } from '@/core/router'

export default { '/modelInfo': lazyScreen(() => import('./AgentProfilePage')) } satisfies Screens
