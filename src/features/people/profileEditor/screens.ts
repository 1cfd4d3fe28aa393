import { later, type Screens } from '@/core/router'

export default { '/editUser': later(() => import('./ProfileEditorPage')) } satisfies Screens
