/*
 * Registers the page of liked agents, which loads on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/myLike': lazyScreen(() => import('./LikedAgentsPage')) } satisfies Screens
