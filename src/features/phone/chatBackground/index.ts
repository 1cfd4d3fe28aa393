export { type BackgroundRequests, requestsForGroup } from './api'
export type { BackgroundChange } from './backgroundEditor'
export { ChatBackgroundEditor } from './ChatBackgroundEditor'
