export { FeedbackHost } from './FeedbackHost'
export { loadOrTell } from './loadOrTell'
export * from './show'
export { tellFailure } from './tellFailure'
