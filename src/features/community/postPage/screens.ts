/*
 * Registers the post page's route; the import waits inside a callback until needed.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/communityComment': lazyScreen(() => import('./PostDetailPage')) } satisfies Screens
