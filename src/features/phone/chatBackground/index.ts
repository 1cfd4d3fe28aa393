export { type BackgroundRequests, requestsForGroup } from './api'
export { ChatBackgroundEditor } from './ChatBackgroundEditor'
