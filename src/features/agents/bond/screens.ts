import { later, type Screens } from '@/core/router'

export default { '/agentBond': later(() => import('./AgentBondPage')) } satisfies Screens
