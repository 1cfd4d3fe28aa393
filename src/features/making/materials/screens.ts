/*
 * Registers the route of the material library, whose page module is imported lazily.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/suPage': lazyScreen(() => import('./MaterialLibraryPage')) } satisfies Screens
