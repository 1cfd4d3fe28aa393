/*
 * Maps the paths of the card editors to pages loaded on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/createCard': lazyScreen(() => import('./play/PlayCardEditorPage')),
  '/createLiveCard': lazyScreen(() => import('./live/LiveCardEditorPage')),
} satisfies Screens
