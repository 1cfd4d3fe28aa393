import { later, type Screens } from '@/core/router'

export default { '/modelInfo': later(() => import('./AgentProfilePage')) } satisfies Screens
