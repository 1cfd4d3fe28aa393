export { FeedbackHost } from './FeedbackHost'
export { loadOrTell, RENEWED } from './loadOrTell'
export * from './show'
export { tellFailure } from './tellFailure'
