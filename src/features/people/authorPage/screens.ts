/*
 * Maps the author page's route to a component imported on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/authorPage': lazyScreen(() => import('./AuthorPage')) } satisfies Screens
