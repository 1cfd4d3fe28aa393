export { SharedChatCard } from './SharedChatCard'
export { ShareSelectionBanner } from './ShareSelectionBanner'
