/*
 * Maps the route to its page, whose code is imported lazily.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/agentBond': lazyScreen(() => import('./AgentBondPage')) } satisfies Screens
