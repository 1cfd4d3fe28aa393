/*
 * Maps story paths to pages imported on demand; both editor paths lead to one page.
 */
import { later, type Screens } from '@/core/router'

export default {
  '/stories/chat/:conversationId': later(() => import('./play/view/StoryChatPage')),
  '/stories/editor': later(() => import('./editor/StoryEditorPage')),
  '/stories/editor/:storyId': later(() => import('./editor/StoryEditorPage')),
} satisfies Screens
