/*
 * Maps '/postPage' to the sample post, whose code is imported lazily.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/postPage': lazyScreen(() => import('./SamplePostPage')) } satisfies Screens
