/*
 * Connects the relation editor's route to its page through a dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/agentRelationEditor': lazyScreen(() => import('./RelationGraphEditorPage')) } satisfies Screens
