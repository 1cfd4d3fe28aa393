/*
 * Maps the route to its page, whose code is imported lazily.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/agentReview': lazyScreen(() => import('./ReviewResultsPage')) } satisfies Screens
