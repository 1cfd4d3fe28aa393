import { later, type Screens } from '@/core/router'

export default {
  '/stories': later(() => import('./square/StoryListPage')),
  '/stories/history': later(() => import('./square/StoryHistoryPage')),
  '/stories/chat/:conversationId': later(() => import('./play/view/StoryChatPage')),
  '/stories/mine': later(() => import('./mine/CreatorWorkbenchPage')),
  '/stories/editor': later(() => import('./editor/StoryEditorPage')),
  '/stories/editor/:storyId': later(() => import('./editor/StoryEditorPage')),
  '/stories/:storyId': later(() => import('./storyPage/StoryDetailPage')),
} satisfies Screens
