import { later, type Screens } from '@/core/router'

export default { '/agentRelationEditor': later(() => import('./RelationGraphEditorPage')) } satisfies Screens
