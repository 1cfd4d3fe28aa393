export { SharedChatCard } from './SharedChatCard'
export { ShareSelectionBanner } from './ShareSelectionBanner'
export { isOwnSharedMessage, openSharedChatRecord, type SharedRecord } from './sharedRecord'
