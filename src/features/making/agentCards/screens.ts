import { later, type Screens } from '@/core/router'

export default {
  '/createCard': later(() => import('./play/PlayCardEditorPage')),
  '/createLiveCard': later(() => import('./live/LiveCardEditorPage')),
} satisfies Screens
