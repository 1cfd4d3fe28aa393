export { FeedbackHost } from './FeedbackHost'
export * from './show'
export type { NoticeKind } from './slots'
export { tellFailure } from './tellFailure'
