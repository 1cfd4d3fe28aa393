/*
 * Maps the path `/editUser` to the profile editor page, imported on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/editUser': lazyScreen(() => import('./ProfileEditorPage')) } satisfies Screens
