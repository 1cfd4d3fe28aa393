/*
 * Registers the composer's route; the import waits inside a callback until the page is needed.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/createPost': lazyScreen(() => import('./PostComposerPage')) } satisfies Screens
