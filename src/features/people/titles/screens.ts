/*
 * Loads the page behind `/titleCenter` through a dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/titleCenter': lazyScreen(() => import('./TitlesPage')) } satisfies Screens
