import { later, type Screens } from '@/core/router'

export default { '/createPost': later(() => import('./PostComposerPage')) } satisfies Screens
