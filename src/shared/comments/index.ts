export { CommentInputBar } from './CommentInputBar'
export { CommentThreads } from './CommentThreads'
export { type CommentScene, CommentSceneProvider } from './commentScene'
export { openCommentPage, useCommentPage } from './useCommentPage'
