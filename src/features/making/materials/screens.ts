import { later, type Screens } from '@/core/router'

export default { '/suPage': later(() => import('./MaterialLibraryPage')) } satisfies Screens
