import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/stories': lazyScreen(() => import('./square/StoryListPage')),
  '/stories/history': lazyScreen(() => import('./square/StoryHistoryPage')),
  '/stories/chat/:conversationId': lazyScreen(() => import('./play/view/StoryChatPage')),
  '/stories/mine': lazyScreen(() => import('./mine/CreatorWorkbenchPage')),
  '/stories/editor': lazyScreen(() => import('./editor/StoryEditorPage')),
  '/stories/editor/:storyId': lazyScreen(() => import('./editor/StoryEditorPage')),
  '/stories/:storyId': lazyScreen(() => import('./storyPage/StoryDetailPage')),
} satisfies Screens
