import { later, type Screens } from '@/core/router'

export default { '/postPage': later(() => import('./SamplePostPage')) } satisfies Screens
